import { makeAutoObservable } from 'mobx';
import { AppError, NotCompleted } from '@/core/values/errors';

export type ToastTone = 'info' | 'success' | 'warning' | 'error';

export interface Toast {
  id: number;
  text: string;
  tone: ToastTone;
}

const DURATION_MS = 2400;

/** The toast on screen. A new one replaces it at once. */
class Toasts {
  current: Toast | undefined;
  /** The toast is fading out. */
  isLeaving = false;
  private count = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  show(text: string, tone: ToastTone, ms: number) {
    const shown = text.trim();
    if (!shown) return;
    clearTimeout(this.timer);
    this.current = { id: ++this.count, text: shown, tone };
    this.isLeaving = false;
    this.timer = setTimeout(this.hide, ms);
  }

  hide() {
    clearTimeout(this.timer);
    if (this.current) this.isLeaving = true;
  }

  gone(toast: Toast) {
    if (this.current === toast) this.current = undefined;
  }
}

export const toasts = new Toasts();

export const showToast = (text: string, tone: ToastTone = 'info', ms = DURATION_MS) =>
  toasts.show(text, tone, ms);
export const hideToast = () => toasts.hide();
export const showInfoToast = (text: string) => showToast(text, 'info');
export const showSuccessToast = (text: string) => showToast(text, 'success');
export const showWarningToast = (text: string) => showToast(text, 'warning');

const isForPeople = (text: string) => /\p{Script=Han}/u.test(text);

/** The error's text for the user. Messages of the browser itself are replaced. */
export function errorMessageOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error ?? '');
  const cleaned = text
    .trim()
    .replace(/^(?:FormatException|Exception):\s*/, '')
    .trim();
  return error instanceof AppError || isForPeople(cleaned) ? cleaned : '操作失败，请稍后重试';
}

/** Errors of the app itself are shown as warnings, all others as failures. */
export function showErrorToast(error: unknown) {
  if (error instanceof AppError) showToast(error.message, error instanceof NotCompleted ? 'info' : 'warning');
  else showToast(errorMessageOf(error), 'error');
}

import { type MouseEvent, type PointerEvent, type ReactNode, useEffect } from 'react';
import { TEXT_FIELDS } from '@/platform/keyboard';

const isTextField = (target: EventTarget) =>
  target instanceof Element && target.closest(TEXT_FIELDS) !== null;

/**
 * Wraps the whole app: touching anything except a text field closes the keyboard, and the touch still counts.
 */
export function FocusReleaseArea({ children }: { children: ReactNode }) {
  useEffect(keepPageUnzoomed, []);
  const release = ({ target }: PointerEvent) => {
    const focused = document.activeElement;
    if (!(focused instanceof HTMLElement) || !focused.matches(TEXT_FIELDS)) return;
    if (isTextField(target) || (target as Element).closest('[data-keeps-keyboard]')) return;
    focused.blur();
  };
  return (
    <div className="contents" onPointerDownCapture={release}>
      {children}
    </div>
  );
}

/** Touches in this region neither close the keyboard nor move the focus. */
export function KeyboardKeepRegion({ children }: { children: ReactNode }) {
  const keepFocus = (event: MouseEvent) => {
    if (!isTextField(event.target)) event.preventDefault();
  };
  return (
    <div className="contents" data-keeps-keyboard onMouseDownCapture={keepFocus}>
      {children}
    </div>
  );
}

/** Focuses the first empty field after an incomplete form was submitted. */
export const focusEmptyField = (form: Element | null | undefined) =>
  form?.querySelector<HTMLElement>('input:placeholder-shown')?.focus();

/**
 * iPhones zoom in on fields with text below 16 px unless the page sets a maximum scale. They still allow
 * zooming by hand, while other phones would not, so it is set only on iPhones.
 */
function keepPageUnzoomed() {
  if (!globalThis.CSS?.supports?.('-webkit-touch-callout', 'none')) return;
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (viewport && !viewport.content.includes('maximum-scale')) viewport.content += ', maximum-scale=1';
}

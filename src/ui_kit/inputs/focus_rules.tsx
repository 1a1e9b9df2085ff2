import { type MouseEvent, type PointerEvent, type ReactNode, useEffect } from 'react';
import { TEXT_FIELDS } from '@/platform/keyboard';

const isTextField = (target: EventTarget) =>
  target instanceof Element && target.closest(TEXT_FIELDS) !== null;

/**
 * Stands around everything the app shows: touching anything but a text field closes the keyboard, also when the
 * touch becomes a scroll. What was touched gets the same touch.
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

/** Touches in here leave the keyboard open, and its buttons leave the focus where it is. */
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

/** For a form that was sent incomplete: a toast says what is missing, and the cursor goes there. */
export const focusEmptyField = (form: Element | null | undefined) =>
  form?.querySelector<HTMLElement>('input:placeholder-shown')?.focus();

/**
 * An iPhone zooms the page when a field with text below 16 px gets the focus, unless the page names a largest
 * scale. There people can still zoom by hand; other phones would forbid it, so only iPhones are told.
 */
function keepPageUnzoomed() {
  if (!globalThis.CSS?.supports?.('-webkit-touch-callout', 'none')) return;
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (viewport && !viewport.content.includes('maximum-scale')) viewport.content += ', maximum-scale=1';
}

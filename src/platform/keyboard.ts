import { observable } from 'mobx';

/** How much of the screen the keyboard takes, 0 while it is closed. */
export const keyboard = observable({ height: 0 });

/** The browser's own bars come and go too, and take less. */
const LEAST_HEIGHT = 120;
/** A keyboard closes this much later than its field lost the focus, at most. */
const CLOSING_MS = 1000;

/**
 * On iPhones the keyboard lies over the page and takes no room from it, and the page is pushed up by
 * `--pushed-up` until its field can be seen. The style sheet keeps the app within what is left in sight, above
 * `--keyboard-height`; where the page shrinks by itself, both stay 0. `--keyboard-space` is what the keyboard
 * takes in either way. All are set before the browser draws the page in its new size.
 */
export function makeRoomForKeyboard() {
  const { visualViewport: visible } = window;
  if (!visible) return;
  const root = document.documentElement;
  const whole = { width: 0, height: 0 };
  let typedAt = Number.NEGATIVE_INFINITY;

  const measure = () => {
    const isZoomed = visible.scale > 1;
    const hidden = isZoomed ? 0 : Math.max(0, innerHeight - visible.height);
    // Some iPhones go on telling of a push when all of the page is in sight again.
    const pushedUp = Math.min(hidden, Math.max(0, visible.offsetTop));
    root.style.setProperty('--pushed-up', `${Math.round(pushedUp)}px`);
    root.style.setProperty('--keyboard-height', `${Math.round(hidden - pushedUp)}px`);
    if (isZoomed) return;
    if (isTyping()) typedAt = performance.now();
    // Without a field to type into, it was the window that became another one.
    const isOther = innerWidth !== whole.width || performance.now() - typedAt > CLOSING_MS;
    whole.height = isOther ? visible.height : Math.max(whole.height, visible.height);
    whole.width = innerWidth;
    const taken = Math.round(whole.height - visible.height);
    keyboard.height = taken < LEAST_HEIGHT ? 0 : taken;
    root.style.setProperty('--keyboard-space', `${keyboard.height}px`);
  };
  measure();
  visible.addEventListener('resize', measure);
  visible.addEventListener('scroll', measure);
  document.addEventListener('focusout', () => {
    typedAt = performance.now();
  });
}

/** Selects whatever brings the keyboard. */
export const TEXT_FIELDS = 'input, textarea, [contenteditable]';

export const isTyping = () => document.activeElement?.matches(TEXT_FIELDS) ?? false;

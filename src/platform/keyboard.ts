import { observable } from 'mobx';

/** The height of the on-screen keyboard, 0 while it is closed. */
export const keyboard = observable({ height: 0 });

/** Smaller changes come from the browser's own toolbars. */
const MIN_KEYBOARD_HEIGHT = 120;
/** The keyboard closes within this time after its field has lost the focus. */
const MAX_CLOSING_MS = 1000;

/**
 * On iPhones the keyboard covers the page instead of shrinking it, and the browser pushes the page up by
 * `--pushed-up` until the focused field is visible. The style sheet keeps the app within the visible part,
 * above `--keyboard-height`. Where the page shrinks by itself, both are 0. `--keyboard-space` is the
 * keyboard's height in either case. All are set before the browser draws the page in its new size.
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
    // Some iPhones still report an offset when the whole page is visible again.
    const pushedUp = Math.min(hidden, Math.max(0, visible.offsetTop));
    root.style.setProperty('--pushed-up', `${Math.round(pushedUp)}px`);
    root.style.setProperty('--keyboard-height', `${Math.round(hidden - pushedUp)}px`);
    if (isZoomed) return;
    if (isTyping()) typedAt = performance.now();
    // Without a recent focus or with another width, the window itself was resized.
    const isOther = innerWidth !== whole.width || performance.now() - typedAt > MAX_CLOSING_MS;
    whole.height = isOther ? visible.height : Math.max(whole.height, visible.height);
    whole.width = innerWidth;
    const taken = Math.round(whole.height - visible.height);
    const height = taken < MIN_KEYBOARD_HEIGHT ? 0 : taken;
    const hasGrown = height > keyboard.height;
    keyboard.height = height;
    root.style.setProperty('--keyboard-space', `${height}px`);
    // The field may have been in the part of the list that is cut off now.
    if (hasGrown && isTyping()) document.activeElement?.scrollIntoView({ block: 'nearest' });
  };
  measure();
  visible.addEventListener('resize', measure);
  visible.addEventListener('scroll', measure);
  document.addEventListener('focusout', () => {
    typedAt = performance.now();
  });
}

/** Matches the fields that open the keyboard. */
export const TEXT_FIELDS = 'input, textarea, [contenteditable]';

export const isTyping = () => globalThis.document?.activeElement?.matches(TEXT_FIELDS) ?? false;

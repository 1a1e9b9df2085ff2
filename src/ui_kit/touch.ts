/**
 * What the finger came down on. It must not slide away before the tap counts; when it has, the tap still means
 * what stood there. An opened row stays for the next tap in the same way.
 */

interface Touch {
  /** From the element that was touched outwards. */
  path: readonly EventTarget[];
  x: number;
  y: number;
}

/** Further away a click is not the end of this touch, or its finger has moved on purpose. */
const SLOP = 10;
/** By then the click that ends a tap has come. */
const CLICK_MS = 80;
/** What appears under the finger takes no tap for this long, and this far around it. */
const GUARD_MS = 500;
const GUARD_RADIUS = 40;
/** The app cannot see taps inside a web page's frame. After one, everything waits until the user has paused. */
const FRAME_GUARD_MS = 700;

let touch: Touch | undefined;
let isDown = false;
/** Lies over what has just appeared and catches taps that were meant for what was there before. */
const shield = globalThis.document?.createElement('div');
let shieldTimer: ReturnType<typeof setTimeout> | undefined;
const kept = new Set<Element>();
const listeners = new Set<() => void>();

/** Whether a finger lies on an element, also while it scrolls it, or something in it was told to stay. */
export const isHeld = (element: Element | null) =>
  !!element &&
  ((isDown && !!touch?.path.includes(element)) || [...kept].some((part) => element.contains(part)));

/** Whatever stands around an element stays where it is until the returned function is called. */
export function keepStill(element: Element): () => void {
  kept.add(element);
  return () => {
    if (kept.delete(element)) tell();
  };
}

/** Calls whenever something may move again. Gives what ends that. */
export function onLet(call: () => void): () => void {
  listeners.add(call);
  return () => void listeners.delete(call);
}

/** Call it when something else appears under the finger. */
export function guardTaps() {
  const isOverFrame = shield && document.activeElement?.matches('iframe');
  if (isOverFrame) {
    shield.style.cssText = 'position: fixed; inset: 0';
    shield.onpointerdown = () => raiseShield(FRAME_GUARD_MS);
    raiseShield(FRAME_GUARD_MS);
  } else if (shield && touch) {
    const [left, top, size] = [touch.x - GUARD_RADIUS, touch.y - GUARD_RADIUS, 2 * GUARD_RADIUS];
    shield.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: ${size}px; height: ${size}px`;
    shield.onpointerdown = null;
    raiseShield(GUARD_MS);
  }
}

function raiseShield(milliseconds: number) {
  clearTimeout(shieldTimer);
  document.body.append(shield);
  shieldTimer = setTimeout(() => shield.remove(), milliseconds);
}

/** For a tap that puts something else in its own place, such as the next row or the next step of a form. */
export const once = (tap: () => void) => () => {
  guardTaps();
  tap();
};

const tell = () => {
  for (const call of [...listeners]) call();
};

function lift() {
  isDown = false;
  tell();
}

function onDown(event: PointerEvent) {
  if (!event.isPrimary || event.button > 0) return;
  touch = { path: event.composedPath(), x: event.clientX, y: event.clientY };
  // An ignored tap must not take the focus from a field; one elsewhere is not part of a double tap.
  if (event.target === shield) event.preventDefault();
  else shield.remove();
  isDown = true;
  // Once the browser scrolls it sends no more pointer events. What was touched hears the end even when it is gone.
  for (const end of ['touchend', 'touchcancel']) event.target?.addEventListener(end, onUp, { once: true });
}

function onUp(event: Event) {
  const isScrolling = event.type === 'pointercancel' && (event as PointerEvent).pointerType === 'touch';
  const ended = touch;
  if (!isScrolling) setTimeout(() => ended === touch && lift(), CLICK_MS);
}

const BUTTON = 'button, a';

function onClick(event: MouseEvent) {
  const { target } = event;
  // Clicks of the keyboard have no detail.
  if (!touch || !event.detail || !(target instanceof Element)) return;
  // What the tap changes shows at once.
  isDown = false;
  setTimeout(lift);
  const isEndOfTouch = Math.hypot(event.clientX - touch.x, event.clientY - touch.y) <= SLOP;
  if (!event.isTrusted || !isEndOfTouch) return;
  const meant = touch.path.find((element) => element instanceof Element && element.matches(BUTTON));
  const hit = target.closest(BUTTON) ?? undefined;
  if (meant === hit) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (meant instanceof HTMLElement && meant.isConnected) meant.click();
}

if (globalThis.window) {
  window.addEventListener('pointerdown', onDown, true);
  window.addEventListener('pointerup', onUp, true);
  window.addEventListener('pointercancel', onUp, true);
  // After the gestures, which swallow the clicks of their fingers on the window.
  document.addEventListener('click', onClick, true);
}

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
/** The second tap of a double tap comes by then, and so near. */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_WAY = 40;

let touch: Touch | undefined;
let isDown = false;
/** A place that hears no second tap until then. */
let deaf = { x: 0, y: 0, until: 0 };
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

/**
 * For a tap after which something else stands in its place, such as the next row or the next step of a form: the
 * second tap of a double tap must not meet it.
 */
export const once = (tap: () => void) => () => {
  if (touch) deaf = { x: touch.x, y: touch.y, until: performance.now() + DOUBLE_TAP_MS };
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
  // After a tap elsewhere the next one is none of a double tap.
  if (!isWithin(DOUBLE_TAP_WAY, deaf, event)) deaf.until = 0;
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

const isWithin = (way: number, { x, y }: { x: number; y: number }, { clientX, clientY }: MouseEvent) =>
  Math.hypot(clientX - x, clientY - y) <= way;

function onClick(event: MouseEvent) {
  const { target } = event;
  // Clicks of the keyboard have no detail.
  if (!touch || !event.detail || !(target instanceof Element)) return;
  // What the tap changes shows at once.
  isDown = false;
  setTimeout(lift);
  if (!event.isTrusted || !isWithin(SLOP, touch, event)) return;
  const isSecond = performance.now() < deaf.until;
  const isMeant = (element: EventTarget) =>
    !isSecond && element instanceof Element && element.matches(BUTTON);
  const meant = touch.path.find(isMeant);
  const hit = target.closest(BUTTON);
  if (meant === hit || (!hit && !meant)) return;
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

/**
 * Makes taps hit what the user aimed at. Touched elements must not move before the click; if one has, the
 * click still goes to it. Opened rows also stay in place for the next tap. When a tap has changed, replaced or
 * scrolled its button, a second one is ignored.
 */

interface Tapped {
  button: Element;
  label: string;
  firstLabel: string;
  top: number;
  layer: Element | null;
}

interface Touch {
  /** The touched element and its ancestors. */
  path: readonly EventTarget[];
  x: number;
  y: number;
  time: number;
  /** Whether it is the second one of a double tap. */
  isSecond: boolean;
}

/** Pixels. A click further away belongs to another touch, or the finger has moved on purpose. */
const SLOP = 10;
/** Pixels between the two touches of a double tap. Two small buttons can be this close to each other. */
const DOUBLE_TAP_SLOP = 20;
/** A click follows its pointerup within this time. */
const CLICK_DELAY_MS = 80;
/** Taps are ignored for this long, and within this radius, after something has appeared under the finger. */
const GUARD_MS = 500;
const GUARD_RADIUS = 40;
/** Clicks on a button that has changed its meaning are ignored for this long. A touch on it can still scroll. */
const CHANGE_GUARD_MS = 600;
/**
 * For web pages in frames, whose taps the app cannot see: taps anywhere are ignored until the user has paused
 * for this long.
 */
const FRAME_GUARD_MS = 700;

const BUTTON = 'button, a';
/** The root of each page, sheet and dialog. */
const LAYER = '[data-layer]';

let touch: Touch | undefined;
let isDown = false;
/** The button that was tapped last. Undefined once the user has typed, scrolled or touched something else. */
let tapped: Tapped | undefined;
/** The button that ignores clicks for a moment, since it has changed under the finger. It says so in `aria-disabled`. */
let guarded: Element | undefined;
let guardEnd: ReturnType<typeof setTimeout> | undefined;
/**
 * An invisible element over what has just appeared. It catches taps that were meant for what was there
 * before.
 */
const shield = globalThis.document?.createElement('div');
let shieldTimer: ReturnType<typeof setTimeout> | undefined;
const kept = new Set<Element>();
const listeners = new Set<() => void>();

/** Whether a finger is touching or scrolling an element, or `holdStill` holds a part of it. */
export const isHeld = (element: Element | null) =>
  !!element &&
  ((isDown && !!touch?.path.includes(element)) || [...kept].some((part) => element.contains(part)));

/** Keeps everything around an element in place until the returned function is called. */
export function holdStill(element: Element): () => void {
  kept.add(element);
  return () => {
    if (kept.delete(element)) tell();
  };
}

/** Calls back when the finger lifts or `holdStill` ends. Returns an unsubscribe function. */
export function onRelease(call: () => void): () => void {
  listeners.add(call);
  return () => void listeners.delete(call);
}

export const isDoubleTap = () => !!touch?.isSecond;

/** Ignores taps for a moment. Call it when something new appears under the finger. */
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

/** With the state of a switch or menu. Counters, prices and times do not change what a button does. */
const labelOf = ({ ariaLabel, ariaChecked, ariaExpanded, textContent }: Element) =>
  [ariaLabel, ariaChecked, ariaExpanded, textContent].join(' ').replaceAll(/[\d.,:]/g, '');

const topOf = (button: Element) => button.getBoundingClientRect().top;

/** Called by a tapped button. If it then changes its label or is replaced, it ignores taps for a moment. */
export const watchTapped = (button: Element | undefined, firstLabel = button ? labelOf(button) : '') => {
  tapped = button && {
    button,
    label: labelOf(button),
    firstLabel,
    top: topOf(button),
    layer: button.closest(LAYER),
  };
  guard(undefined);
};

function guard(button: Element | undefined) {
  clearTimeout(guardEnd);
  guarded?.removeAttribute('aria-disabled');
  button?.setAttribute('aria-disabled', 'true');
  guarded = button;
  if (button) guardEnd = setTimeout(() => guard(undefined), CHANGE_GUARD_MS);
}

/** Guards the button in the place of the last tap if it now has another label, or has replaced the tapped one. */
function guardChangedButton() {
  if (!tapped || !touch || (tapped.button.isConnected && labelOf(tapped.button) === tapped.label)) return;
  const { layer, firstLabel } = tapped;
  const now = document.elementsFromPoint(touch.x, touch.y).find((element) => element !== shield);
  // Pages that open or close guard themselves.
  watchTapped((layer?.contains(now ?? null) && now?.closest(BUTTON)) || undefined, firstLabel);
  // After a failure, the button means the same as before, and the next tap is a retry.
  if (tapped?.label !== firstLabel) guard(tapped?.button);
}

/** Guards the place of the last tap if the tap has scrolled its button away. The user's own scrolling ends the watch. */
function onScroll({ target }: Event) {
  if (!tapped || !(target as Node).contains(tapped.button)) return;
  if (Math.abs(topOf(tapped.button) - tapped.top) <= SLOP) return;
  watchTapped(undefined);
  guardTaps();
}

/** Typing between two taps means that both count. Clearing a field after sending is not typing. */
function onInput(event: Event) {
  if (!(event as InputEvent).inputType?.startsWith('insert')) return;
  watchTapped(undefined);
  shield?.remove();
}

const tell = () => {
  for (const call of [...listeners]) call();
};

function lift() {
  isDown = false;
  tell();
}

function onDown(event: PointerEvent) {
  if (!event.isPrimary || event.button > 0) return;
  const distance = touch ? Math.hypot(event.clientX - touch.x, event.clientY - touch.y) : Infinity;
  const isSameButton = event.target === shield || tapped?.button.contains(event.target as Node);
  if (distance > DOUBLE_TAP_SLOP && !isSameButton) watchTapped(undefined);
  const { clientX: x, clientY: y, timeStamp: time } = event;
  const isSecond = !!touch && distance <= GUARD_RADIUS && time - touch.time < GUARD_MS;
  touch = { path: event.composedPath(), x, y, time, isSecond };
  // An ignored tap must not blur a field. A tap elsewhere is not part of a double tap, so it counts.
  if (event.target === shield || (guarded && touch.path.includes(guarded))) event.preventDefault();
  if (event.target !== shield) shield.remove();
  isDown = true;
  // Once the browser scrolls, it sends no more pointer events. Touch events go to the touched element even if
  // it has been removed.
  for (const end of ['touchend', 'touchcancel']) event.target?.addEventListener(end, onUp, { once: true });
}

function onUp(event: Event) {
  const isScrolling = event.type === 'pointercancel' && (event as PointerEvent).pointerType === 'touch';
  const ended = touch;
  if (isScrolling) watchTapped(undefined);
  else setTimeout(() => ended === touch && lift(), CLICK_DELAY_MS);
}

function onClick(event: MouseEvent) {
  const { target } = event;
  // Clicks made with the keyboard have no detail.
  if (!touch || !event.detail || !(target instanceof Element)) return;
  // Changes made by the tap may appear at once.
  isDown = false;
  setTimeout(lift);
  const isEndOfTouch = Math.hypot(event.clientX - touch.x, event.clientY - touch.y) <= SLOP;
  // On a busy phone the shield can appear between the second touch of a double tap and its click.
  if (!event.isTrusted || !isEndOfTouch || target === shield) return;
  const meant = touch.path.find((element) => element instanceof Element && element.matches(BUTTON));
  const hit = target.closest(BUTTON) ?? undefined;
  const isIgnored = hit !== undefined && hit === guarded;
  if (meant === hit && !isIgnored) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (!isIgnored && meant instanceof HTMLElement && meant.isConnected) meant.click();
}

if (globalThis.window) {
  window.addEventListener('pointerdown', onDown, true);
  window.addEventListener('pointerup', onUp, true);
  window.addEventListener('pointercancel', onUp, true);
  // Runs after the gestures, which suppress clicks on the window.
  document.addEventListener('click', onClick, true);
  window.addEventListener('input', onInput, true);
  window.addEventListener('scroll', onScroll, true);
  window.addEventListener('wheel', () => watchTapped(undefined), { passive: true });
  new MutationObserver(guardChangedButton).observe(document, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['aria-label', 'aria-checked', 'aria-expanded'],
  });
}

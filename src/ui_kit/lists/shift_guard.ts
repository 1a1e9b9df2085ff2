import { type MouseEvent, type RefObject, useLayoutEffect, useRef } from 'react';

/** Taps this soon after rows have moved are ignored if another row was there before. */
const SHIFT_GUARD_MS = 350;
/** Smaller shifts, in pixels, leave the row under the finger. */
const SLOP = 10;

/**
 * Ignores taps on rows that have only just moved. Returns the click handler for the element around the list in `box`.
 */
export function useShiftGuard(rows: unknown, box: RefObject<HTMLElement | null>) {
  const drawn = useRef(rows);
  const shift = useRef({ at: -SHIFT_GUARD_MS, before: new Map<Element, DOMRect>() });
  // During the render, the DOM still contains the previous rows.
  const before = rows !== drawn.current ? placesIn(box.current) : undefined;
  useLayoutEffect(() => {
    drawn.current = rows;
    if (!before) return;
    const now = placesIn(box.current);
    const hasMoved = [...before].some(
      ([row, { top }]) => !(Math.abs((now.get(row)?.top ?? NaN) - top) <= SLOP),
    );
    if (hasMoved) shift.current = { at: performance.now(), before };
  });
  return (event: MouseEvent) => {
    const { at, before } = shift.current;
    // `detail` is 0 for clicks made with the keyboard, which are never ignored.
    if (!event.detail || performance.now() - at > SHIFT_GUARD_MS) return;
    const there = [...before].find(([, { top, bottom }]) => top <= event.clientY && event.clientY < bottom);
    if (there && !there[0].contains(event.target as Node)) event.stopPropagation();
  };
}

/** The places of the rendered rows. `box` contains the list, and the list the rows. */
const placesIn = (box: HTMLElement | null) =>
  new Map([...(box?.firstElementChild?.children ?? [])].map((row) => [row, row.getBoundingClientRect()]));

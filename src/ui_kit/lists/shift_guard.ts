import { type MouseEvent, type RefObject, useLayoutEffect, useRef } from 'react';

/** Taps this soon after rows have moved are ignored: they were meant for the row that was there. */
const SHIFT_GUARD_MS = 400;
/** Smaller shifts, in pixels, leave the row under the finger. */
const SLOP = 10;

/**
 * Ignores taps on rows that have only just moved. Returns the click handler for the element around the list in `box`.
 */
export function useShiftGuard(rows: unknown, box: RefObject<HTMLElement | null>, holdsPlace: boolean) {
  const drawn = useRef(rows);
  const shiftedAt = useRef(-SHIFT_GUARD_MS);
  // During the render, the DOM still contains the previous rows.
  const before = holdsPlace && rows !== drawn.current ? topsIn(box.current) : undefined;
  useLayoutEffect(() => {
    drawn.current = rows;
    if (!before) return;
    const now = topsIn(box.current);
    const hasMoved = [...before].some(([row, top]) => Math.abs((now.get(row) ?? top) - top) > SLOP);
    if (hasMoved) shiftedAt.current = performance.now();
  });
  return (event: MouseEvent) => {
    // `detail` is 0 for clicks made with the keyboard, which are never ignored.
    if (event.detail && performance.now() - shiftedAt.current < SHIFT_GUARD_MS) event.stopPropagation();
  };
}

/** The top edge of each row. `box` contains the list, and the list the rows. */
const topsIn = (box: HTMLElement | null) =>
  new Map([...(box?.firstElementChild?.children ?? [])].map((row) => [row, row.getBoundingClientRect().top]));

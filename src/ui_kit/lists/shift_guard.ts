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
  // While this renders, the page still shows the rows as they were.
  const before = holdsPlace && rows !== drawn.current ? topsIn(box.current) : undefined;
  useLayoutEffect(() => {
    drawn.current = rows;
    if (!before) return;
    const now = topsIn(box.current);
    const hasMoved = [...before].some(([row, top]) => Math.abs((now.get(row) ?? top) - top) > SLOP);
    if (hasMoved) shiftedAt.current = performance.now();
  });
  return (event: MouseEvent) => {
    // Clicks made with the keyboard have no detail.
    if (event.detail && performance.now() - shiftedAt.current < SHIFT_GUARD_MS) event.stopPropagation();
  };
}

/** The rows are the children of the list that `box` holds. */
const topsIn = (box: HTMLElement | null) =>
  new Map([...(box?.firstElementChild?.children ?? [])].map((row) => [row, row.getBoundingClientRect().top]));

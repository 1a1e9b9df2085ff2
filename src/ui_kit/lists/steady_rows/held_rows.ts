import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { VirtualizerHandle } from 'virtua';

/**
 * Keeps the visible rows in place when others arrive above or between them. `holdsPlace` identifies the list, as in
 * `useLeavingRows`. Returns the props of the virtual list for this.
 */
export function useHeldRows<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
  holdsPlace: string | boolean,
  scroller: RefObject<HTMLElement | null>,
) {
  const list = useRef<VirtualizerHandle>(null);
  const before = useRef({ holdsPlace, rows });
  const { rows: formerRows } = before.current;
  const isSameList = holdsPlace !== false && holdsPlace === before.current.holdsPlace;
  const indexOf = (row: Row) => rows.findIndex((other) => keyOf(other) === keyOf(row));
  const hasNewAbove = isSameList && indexOf(formerRows[0]!) > 0;
  // With as many rows as before, the first visible one may only have been sorted elsewhere.
  const hasNewBetween = isSameList && !hasNewAbove && rows.length !== formerRows.length;
  const seen = hasNewBetween ? firstInSight(list.current, formerRows) : undefined;
  useLayoutEffect(() => {
    before.current = { holdsPlace, rows };
    const index = seen ? indexOf(seen.row) : -1;
    if (index > 0) scroller.current!.scrollTop += list.current!.getItemOffset(index) - seen!.offset;
  });
  return { ref: list, shift: hasNewAbove };
}

function firstInSight<Row>(list: VirtualizerHandle | null, rows: readonly Row[]) {
  if (!list) return undefined;
  const index = list.findItemIndex(list.scrollOffset);
  return { row: rows[index]!, offset: list.getItemOffset(index) };
}

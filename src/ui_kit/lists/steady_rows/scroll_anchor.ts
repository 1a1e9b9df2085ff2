import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { VirtualizerHandle } from 'virtua';

/**
 * Keeps the visible rows in place when others arrive above or between them, or leave. `holdsPlace` identifies the
 * list, as in `useLeavingRows`. Returns the props of the virtual list for this.
 */
export function useScrollAnchor<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
  holdsPlace: string | boolean,
  scroller: RefObject<HTMLElement | null>,
) {
  const list = useRef<VirtualizerHandle>(null);
  const before = useRef({ holdsPlace, rows });
  /** The first visible row after others have arrived above it, until the list has come to rest. */
  const anchor = useRef<{ row: Row; toEnd: number }>(undefined);
  const indexOf = (row: Row) => rows.findIndex((other) => keyOf(other) === keyOf(row));
  const isListed = (row: Row) => indexOf(row) >= 0;
  const distanceToEnd = (row: Row) =>
    list.current!.getItemOffset(rows.length) - list.current!.getItemOffset(indexOf(row));

  const { rows: formerRows } = before.current;
  const isSameList = holdsPlace !== false && holdsPlace === before.current.holdsPlace;
  const hasNewAbove = isSameList && indexOf(formerRows[0]!) > 0;
  // With as many rows as before, the first visible one may only have been sorted elsewhere.
  const hasOtherLength = isSameList && !hasNewAbove && rows.length !== formerRows.length;
  const seen = hasNewAbove || hasOtherLength ? firstInSight(list.current, formerRows, isListed) : undefined;
  // Read before the change: the browser scrolls up if the list becomes too short.
  const scrollTop = seen && scroller.current!.scrollTop;

  useLayoutEffect(() => {
    before.current = { holdsPlace, rows };
    if (hasOtherLength && seen)
      scroller.current!.scrollTop = scrollTop! + list.current!.getItemOffset(indexOf(seen.row)) - seen.offset;
    const row = hasNewAbove ? seen?.row : anchor.current?.row;
    anchor.current = row && isListed(row) ? { row, toEnd: distanceToEnd(row) } : undefined;
  });

  return {
    ref: list,
    shift: hasNewAbove,
    // After a shift, the library keeps the distance from the end. Rows further down that it measures only now would
    // move the visible ones.
    onResize() {
      if (!anchor.current) return;
      const toEnd = distanceToEnd(anchor.current.row);
      scroller.current!.scrollTop -= toEnd - anchor.current.toEnd;
      anchor.current.toEnd = toEnd;
    },
    onScrollEnd() {
      anchor.current = undefined;
    },
  };
}

/** The first visible row that is still listed. */
function firstInSight<Row>(
  list: VirtualizerHandle | null,
  rows: readonly Row[],
  isListed: (row: Row) => boolean,
) {
  if (!list) return undefined;
  const first = list.findItemIndex(list.scrollOffset);
  const index = rows.findIndex((row, place) => place >= first && isListed(row));
  return index < 0 ? undefined : { row: rows[index]!, offset: list.getItemOffset(index) };
}

import { type RefObject, useEffect, useReducer, useRef } from 'react';
import { isHeld, onRelease } from '../../touch';

/**
 * Returns the rows to render. While a finger is on the list or a row is swiped open, existing rows stay as they are,
 * and only rows below them are added. Other changes follow afterwards.
 */
export function useRowsAtRest<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
  scroller: RefObject<Element | null>,
): readonly Row[] {
  const drawn = useRef(rows);
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const nameOf = (row: Row) => keyOf(row) ?? row;
  const old = drawn.current;
  const isWaiting = rows !== old && old.length > 0 && isHeld(scroller.current);
  if (!isWaiting) drawn.current = rows;
  else if (rows.length > old.length && old.every((row, index) => nameOf(row) === nameOf(rows[index]!)))
    drawn.current = [...old, ...rows.slice(old.length)];
  useEffect(() => (isWaiting ? onRelease(rerender) : undefined), [isWaiting]);
  return drawn.current;
}

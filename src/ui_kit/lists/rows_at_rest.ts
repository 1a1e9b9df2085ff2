import { type RefObject, useEffect, useReducer, useRef } from 'react';
import { isTouched, whenLifted } from '../touch';

/**
 * The rows to draw. While a finger is on the list they stay as they are, and only further ones may follow; what
 * arrived meanwhile comes when it lifts.
 */
export function useRowsAtRest<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
  scroller: RefObject<Element | null>,
): readonly Row[] {
  const drawn = useRef(rows);
  const [, draw] = useReducer((count: number) => count + 1, 0);
  const nameOf = (row: Row) => keyOf(row) ?? row;
  const old = drawn.current;
  const isHeld = rows !== old && old.length > 0 && isTouched(scroller.current);
  if (!isHeld) drawn.current = rows;
  else if (rows.length > old.length && old.every((row, index) => nameOf(row) === nameOf(rows[index]!)))
    drawn.current = [...old, ...rows.slice(old.length)];
  useEffect(() => (isHeld ? whenLifted(draw) : undefined), [isHeld]);
  return drawn.current;
}

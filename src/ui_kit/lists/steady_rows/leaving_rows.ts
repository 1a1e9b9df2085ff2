import { useEffect, useReducer, useRef } from 'react';

/** Removed rows stay visible but disabled this long. Otherwise a tap could hit the row that moves up. */
const LEAVING_MS = 2000;

/**
 * Keeps removed rows in their place for a moment. `holdsPlace` identifies the list, such as the tab or the search
 * text: when it changes, the new rows replace the old ones at once.
 */
export function useLeavingRows<Row>(
  latest: readonly Row[],
  keyOf: (row: Row) => unknown,
  holdsPlace: string | boolean,
) {
  const drawn = useRef({ latest, holdsPlace, rows: latest });
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const before = drawn.current;
  if (latest !== before.latest || holdsPlace !== before.holdsPlace) {
    const isSameList = holdsPlace !== false && holdsPlace === before.holdsPlace && latest.length > 0;
    const rows = isSameList ? withRemoved(latest, before.rows, keyOf) : latest;
    drawn.current = { latest, holdsPlace, rows };
  }
  const { rows } = drawn.current;
  const hasLeaving = rows !== latest;
  // Further changes do not restart the timer, or removed rows would pile up in a busy list.
  useEffect(() => {
    if (!hasLeaving) return;
    const timer = setTimeout(() => {
      drawn.current = { ...drawn.current, rows: drawn.current.latest };
      redraw();
    }, LEAVING_MS);
    return () => clearTimeout(timer);
  }, [hasLeaving]);
  const listed = hasLeaving ? new Set(latest.map(keyOf)) : undefined;
  return { rows, isLeaving: (row: Row) => !!listed && !listed.has(keyOf(row)) };
}

/** Puts each removed row below the row that it followed. Those from the top stay above the next remaining row. */
function withRemoved<Row>(latest: readonly Row[], before: readonly Row[], keyOf: (row: Row) => unknown) {
  const listed = new Set(latest.map(keyOf));
  const known = new Set(before.map(keyOf));
  const first: Row[] = [];
  const followers = new Map<unknown, Row[]>();
  let removed = first;
  for (const row of before) {
    if (listed.has(keyOf(row))) {
      removed = [];
      followers.set(keyOf(row), removed);
    } else removed.push(row);
  }
  if (known.size === followers.size) return latest;
  const start = Math.max(
    0,
    latest.findIndex((row) => known.has(keyOf(row))),
  );
  const behind = latest.slice(start).flatMap((row) => [row, ...(followers.get(keyOf(row)) ?? [])]);
  return [...latest.slice(0, start), ...first, ...behind];
}

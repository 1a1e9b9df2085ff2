import { useLayoutEffect, useRef } from 'react';

/**
 * Scrolls to the first row when `rows` changes, for example to another tab, and keeps the bar above the rows in place.
 * The bar is `sticky`, and the element before it scrolls away. Not every list has one.
 */
export function useStartOfRows(rows: unknown) {
  const scroller = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const shown = useRef(rows);
  useLayoutEffect(() => {
    if (shown.current === rows || !scroller.current) return;
    shown.current = rows;
    const above = bar.current?.previousElementSibling as HTMLElement | undefined;
    scroller.current.scrollTop = Math.min(scroller.current.scrollTop, above?.offsetHeight ?? 0);
  }, [rows]);
  return { scroller, bar };
}

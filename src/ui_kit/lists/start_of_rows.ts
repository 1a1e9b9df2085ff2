import { useLayoutEffect, useRef } from 'react';

/**
 * Other rows, such as those of another tab, begin at the first one, with the bar above them where it is. The
 * bar is `sticky`, and what scrolls away above it is the element before it. Not every list has one.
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

import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { ChatConversation } from '@/chat_service/conversations/conversation';

type Rows = readonly ChatConversation[];

/** All rows have the same height, so one mounted row gives the position of all others. */
function measureRows(list: HTMLElement, rows: Rows) {
  const built = list.querySelector<HTMLElement>('[data-conversation]');
  const slot = built?.parentElement;
  const index = rows.findIndex(({ id }) => id === built?.dataset.conversation);
  if (!slot || index < 0) return undefined;
  const { top, height } = slot.getBoundingClientRect();
  const start = top - list.getBoundingClientRect().top + list.scrollTop - index * height;
  return { start, height };
}

/** The scroll position that brings a row well into view. */
export function scrollPlaceOf(list: HTMLElement, rows: Rows, index: number): number {
  const { start = 0, height = 0 } = measureRows(list, rows) ?? {};
  return Math.max(0, start + index * height - list.clientHeight * 0.28);
}

/** Keeps the scroll position when a chat moves to the top and pushes the visible rows down. */
export function useKeptPlace(list: RefObject<HTMLElement | null>, rows: Rows, filter: string) {
  const before = useRef({ rows, filter });
  useLayoutEffect(() => {
    const old = before.current;
    before.current = { rows, filter };
    const scroller = list.current;
    const places = scroller && old.filter === filter && measureRows(scroller, rows);
    if (!places) return;
    const first = Math.floor((scroller.scrollTop - places.start) / places.height);
    if (first < 1) return;
    const last = first + Math.ceil(scroller.clientHeight / places.height);
    const shifts = old.rows
      .slice(first, last)
      .map(({ id }, index) => rows.findIndex((row) => row.id === id) - first - index)
      .sort((a, b) => a - b);
    // Some visible rows may have moved themselves, so the median tells how far the others have shifted.
    const shift = shifts[Math.floor(shifts.length / 2)];
    if (shift) scroller.scrollTop += shift * places.height;
  }, [list, rows, filter]);
}

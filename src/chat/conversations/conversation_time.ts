import { formatClockTime, formatDate, nearDay } from '@/core/values/times';

/** The time of the last message, as short as possible: 09:05, 昨天, 03-07 or 2024-03-07. */
export function formatConversationTime(time: Date | undefined): string {
  if (!time) return '';
  const near = nearDay(time);
  if (near) return near === '今天' ? formatClockTime(time) : near;
  const day = formatDate(time);
  return time.getFullYear() === new Date().getFullYear() ? day.slice(5) : day;
}

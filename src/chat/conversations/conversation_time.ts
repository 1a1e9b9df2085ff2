import { formatClockTime, formatDate, nearDay } from '@/core/values/times';

/** When something was last said, as short as it can be told: 09:05, 昨天, 03-07 or 2024-03-07. */
export function formatConversationTime(time: Date | undefined): string {
  if (!time) return '';
  const near = nearDay(time);
  if (near) return near === '今天' ? formatClockTime(time) : near;
  const day = formatDate(time);
  return time.getFullYear() === new Date().getFullYear() ? day.slice(5) : day;
}

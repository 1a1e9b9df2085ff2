import { formatClockTime, formatDate } from '@/core/values/times';

/** When something was last said, as short as it can be told: 09:05, 昨天, 03-07 or 2024-03-07. */
export function formatConversationTime(time: Date | undefined, now = new Date()): string {
  if (!time) return '';
  // By the calendar: not every day has 24 hours.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  const day = formatDate(time);
  if (day === formatDate(now)) return formatClockTime(time);
  if (day === formatDate(yesterday)) return '昨天';
  return time.getFullYear() === now.getFullYear() ? day.slice(5) : day;
}

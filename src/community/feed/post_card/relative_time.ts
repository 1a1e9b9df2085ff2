import { formatMonthDay } from '@/core/values/times';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** "5 分钟前", or the date after a week. Times in the future count as now, since the phone's clock may be slow. */
export function formatRelativeTime(time: Date | undefined, now = new Date()): string {
  if (!time) return '';
  const age = now.getTime() - time.getTime();
  if (age < MINUTE) return '刚刚';
  if (age < HOUR) return `${Math.floor(age / MINUTE)} 分钟前`;
  if (age < DAY) return `${Math.floor(age / HOUR)} 小时前`;
  if (age < 7 * DAY) return `${Math.floor(age / DAY)} 天前`;
  const year = time.getFullYear();
  return `${year === now.getFullYear() ? '' : `${year}年`}${formatMonthDay(time)}`;
}

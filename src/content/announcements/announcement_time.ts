import { formatClockTime, formatDate, nearDay } from '@/core/values/times';

/** 今天 09:07, 昨天 23:59, 03-05 09:07 or 2024-03-05 09:07. */
export function announcementTimeLabel(time: Date | undefined): string {
  if (!time) return '';
  const isThisYear = time.getFullYear() === new Date().getFullYear();
  const day = nearDay(time) ?? formatDate(time).slice(isThisYear ? 5 : 0);
  return `${day} ${formatClockTime(time)}`;
}

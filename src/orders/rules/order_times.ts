import { formatClockTime, formatDate } from '@/core/values/times';

/** 03-07 09:05 */
export const formatOrderTime = (time: Date) => `${formatDate(time).slice(5)} ${formatClockTime(time)}`;

/** 3-07 09:05 */
export const formatQuoteDeadline = (time: Date) => formatOrderTime(time).replace(/^0/, '');

/** 3-7 09:05 */
export const formatShortDateTime = (time: Date) =>
  `${time.getMonth() + 1}-${time.getDate()} ${formatClockTime(time)}`;

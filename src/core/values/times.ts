import { textOf } from './readers';

const ISO_TIME = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?)(Z|[+-]\d{2}:?\d{2})?)?$/i;

/** Reads a time of the backend, which omits its time zone. */
export function readServerTime(value: unknown): Date | undefined {
  const match = ISO_TIME.exec(textOf(value));
  if (!match) return undefined;
  const [, date, clock = '00:00', zone = '+08:00'] = match;
  const time = new Date(`${date}T${clock}${zone.replace(/(\d{2})(\d{2})$/, '$1:$2')}`);
  return Number.isNaN(time.getTime()) ? undefined : time;
}

const SERVER_OFFSET_MS = 8 * 3600_000;

/** 2026-03-05 09:07:00 in the backend's time zone. */
export const writeServerTime = (time: Date) =>
  new Date(time.getTime() + SERVER_OFFSET_MS).toISOString().slice(0, 19).replace('T', ' ');

/** 2026-03-05 in the backend's time zone, so that contracts and birthdays have the same date everywhere. */
export const serverDay = (time: Date | undefined, missing = '') =>
  time ? writeServerTime(time).slice(0, 10) : missing;

/** Reads milliseconds since the epoch, as number or text, or a time as `readServerTime` does. */
export function readDateTime(value: unknown): Date | undefined {
  const text = textOf(value);
  if (!/^-?\d+$/.test(text)) return readServerTime(text);
  const time = new Date(Number(text));
  return Number.isNaN(time.getTime()) ? undefined : time;
}

const padded = (part: number, length = 2) => String(part).padStart(length, '0');

/** 2026-03-05 */
export function formatDate(time: Date | undefined, missing = ''): string {
  if (!time) return missing;
  return [padded(time.getFullYear(), 4), padded(time.getMonth() + 1), padded(time.getDate())].join('-');
}

/** 3月5日 */
export const formatMonthDay = (time: Date) => `${time.getMonth() + 1}月${time.getDate()}日`;

/** 09:07 */
export const formatClockTime = (time: Date) => `${padded(time.getHours())}:${padded(time.getMinutes())}`;

/** 3月5日 09:07 */
export const formatMonthDayTime = (time: Date | undefined) =>
  time ? `${formatMonthDay(time)} ${formatClockTime(time)}` : '';

/** 03-05 09:07 */
export const formatShortDateTime = (time: Date | undefined, missing = '') =>
  formatDateTime(time, missing).replace(/^\d{4}-/, '');

/** 3-05 09:07 */
export const formatBriefDateTime = (time: Date) => formatShortDateTime(time).replace(/^0/, '');

/** 2026-03-05 09:07 */
export const formatDateTime = (time: Date | undefined, missing = '') =>
  time ? `${formatDate(time)} ${formatClockTime(time)}` : missing;

/** Minutes and seconds of a sound or video. 75 minutes are 75:00. */
export const formatLength = (seconds: number) =>
  [seconds / 60, seconds % 60].map((part) => padded(Math.floor(part))).join(':');

/** Compares calendar days, since not every day has 24 hours. Undefined for other days. */
export function nearDay(time: Date): '今天' | '昨天' | undefined {
  const now = new Date();
  const day = formatDate(time);
  if (day === formatDate(now)) return '今天';
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return day === formatDate(yesterday) ? '昨天' : undefined;
}

import { serverDay } from './times';

/** How far the phone's clock is ahead of the backend's, in milliseconds. */
let lead = 0;

/** Takes the Date header of an answer that has just arrived. The browser may hide it. */
export function syncClock(date: string | null) {
  const time = Date.parse(date ?? '');
  if (!Number.isNaN(time)) lead = Date.now() - time;
}

/** The backend's time, which decides when things expire. Many phones are minutes off. */
export const backendNow = () => Date.now() - lead;

/** The backend's date, such as 2026-03-05, for daily limits. */
export const backendToday = () => serverDay(new Date(backendNow()));

import { serverDay } from './times';

/** How far the phone's clock is ahead of the backend's, in milliseconds. */
let lead = 0;

/** `date` is the header of an answer that has just arrived. The browser may keep it to itself. */
export function setClockBy(date: string | null) {
  const time = Date.parse(date ?? '');
  if (!Number.isNaN(time)) lead = Date.now() - time;
}

/** The time of the backend, which decides what has ended. Many phones are minutes off. */
export const backendNow = () => Date.now() - lead;

/** 2026-03-05: what counts by the day begins anew with the backend's. */
export const backendToday = () => serverDay(new Date(backendNow()));

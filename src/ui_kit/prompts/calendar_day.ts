import { formatDate } from '@/core/values/times';

/** A date such as "2024-03-09". Sorting the texts sorts the dates. */
export type CalendarDay = string;

export const daysInMonth = (year: number, month: number) => new Date(year, month, 0).getDate();

export interface DayParts {
  year: number;
  month: number;
  day: number;
}

export function partsOf(date: CalendarDay): DayParts {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  return { year, month, day };
}

/** Replaces a day that the month does not have with its last day. */
export function fitDay({ year, month, day }: DayParts): DayParts {
  return { year, month, day: Math.min(day, daysInMonth(year, month)) };
}

export const calendarDay = ({ year, month, day }: DayParts): CalendarDay =>
  formatDate(new Date(year, month - 1, day));

export function dayWithin(date: CalendarDay, first: CalendarDay, last: CalendarDay): CalendarDay {
  if (date < first) return first;
  return date > last ? last : date;
}

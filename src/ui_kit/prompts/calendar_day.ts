/** A day without a time, such as "2024-03-09". Such texts sort like the days they name. */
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

/** A day that the month does not have becomes its last one. */
export function fitDay({ year, month, day }: DayParts): DayParts {
  return { year, month, day: Math.min(day, daysInMonth(year, month)) };
}

export function calendarDay({ year, month, day }: DayParts): CalendarDay {
  const padded = (part: number, length: number) => String(part).padStart(length, '0');
  return `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`;
}

export function dayWithin(date: CalendarDay, first: CalendarDay, last: CalendarDay): CalendarDay {
  if (date < first) return first;
  return date > last ? last : date;
}

import { formatDate, serverDay } from '@/core/values/times';
import type { CalendarDay } from '@/ui_kit/prompts/calendar_day';
import type { HrContract } from '../hr_records';

/** The first and the last day of a contract; "" if not set. */
export interface ContractDays {
  start: CalendarDay;
  end: CalendarDay;
}

export type ContractEnd = keyof ContractDays;

export const daysOf = (contract: HrContract | undefined): ContractDays => ({
  start: serverDay(contract?.startTime),
  end: serverDay(contract?.endTime),
});

export function dayFromToday(days: number): CalendarDay {
  const now = new Date();
  return formatDate(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
}

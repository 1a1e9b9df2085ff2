import { accountCopy } from '@/core/storage/device_copy';
import { objectOf, textsIn } from '@/core/values/readers';
import { formatDate, serverDay } from '@/core/values/times';
import type { CalendarDay } from '@/ui_kit/prompts/calendar_day';
import type { HrContract } from '../hr_records';

/** The first and the last day of a contract; "" for one that is not settled yet. */
export interface ContractDays {
  start: CalendarDay;
  end: CalendarDay;
}

export type ContractEnd = keyof ContractDays;

export const daysOf = (contract: HrContract | undefined): ContractDays => ({
  start: serverDay(contract?.startTime),
  end: serverDay(contract?.endTime),
});

/** Days that were chosen for one contract and not saved yet. */
export const daysDraft = accountCopy('hrContractDays', (stored) =>
  textsIn(objectOf(stored), 'contractKey', 'start', 'end'),
);

export function dayFromToday(days: number): CalendarDay {
  const now = new Date();
  return formatDate(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
}

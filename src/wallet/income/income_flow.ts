import { type Money, readWholeCents } from '@/core/money';
import { exactTextOf, type JsonObject, textOr } from '@/core/values/readers';
import { formatDateTime, formatMonthDay, readServerTime } from '@/core/values/times';

/** An entry of the income account. */
export interface IncomeFlow {
  id: string;
  bizType: string;
  title: string;
  change: Money;
  createdAt: Date | undefined;
  /** When held-back income can be withdrawn. */
  releasedAt: Date | undefined;
}

export const readIncomeFlow = (json: JsonObject): IncomeFlow => ({
  id: exactTextOf(json.id),
  bizType: exactTextOf(json.bizType),
  title: textOr(json.title, '收益账户变动'),
  change: readWholeCents(json.changeCents ?? 0, '变动金额'),
  createdAt: readServerTime(json.createTime),
  releasedAt: readServerTime(json.releaseTime),
});

/** The time of the entry, and when it can be withdrawn if that is in the future. */
export function incomeFlowTimes({ createdAt, releasedAt }: IncomeFlow, now = new Date()): string {
  const isHeld = releasedAt !== undefined && releasedAt > now;
  return formatDateTime(createdAt) + (isHeld ? ` · ${formatMonthDay(releasedAt)} 起可提现` : '');
}

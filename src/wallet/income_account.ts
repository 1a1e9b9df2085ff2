import { type Money, readWholeCents } from '@/core/money';
import { callApi, requireJsonObject } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { exactTextOf, type JsonObject, readFlag } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** The earnings of a provider or a member of customer service, in yuan. */
export interface IncomeAccount {
  /** False for users without an income account. */
  visible: boolean;
  identity: string;
  totalCents: Money;
  taxableCents: Money;
  exemptCents: Money;
  taxEnabled: boolean;
  taxMethod: string;
  /** A withdrawal is in progress. */
  withdrawing: boolean;
  withdrawableCents: Money;
  /** Income from gifts is held back for `giftHoldDays`. */
  lockedCents: Money;
  nextReleaseTime: Date | undefined;
  giftHoldDays: number;
  taxNoticeText: string;
  taxNoticeCheckbox: string;
  taxNoticeAccepted: boolean;
  transferNoticeText: string;
}

export const fetchIncomeAccount = async (): Promise<IncomeAccount> =>
  readIncomeAccount(
    await callApi('GET', '/app/wallet/income/summary', '获取收益账户', {
      read: (data) => requireJsonObject(data, '收益账户格式异常'),
    }),
  );

export const readIncomeAccount = (json: JsonObject): IncomeAccount => ({
  visible: readFlag(json.visible),
  identity: exactTextOf(json.identity),
  totalCents: readWholeCents(json.totalCents ?? 0),
  taxableCents: readWholeCents(json.taxableCents ?? 0),
  exemptCents: readWholeCents(json.exemptCents ?? 0),
  taxEnabled: readFlag(json.taxEnabled),
  taxMethod: exactTextOf(json.taxMethod),
  withdrawing: readFlag(json.withdrawing),
  withdrawableCents: readWholeCents(json.withdrawableCents ?? json.totalCents ?? 0),
  lockedCents: readWholeCents(json.lockedCents ?? 0),
  nextReleaseTime: readServerTime(json.nextReleaseTime),
  giftHoldDays: readDays(json.giftHoldDays ?? 0),
  taxNoticeText: exactTextOf(json.taxNoticeText),
  taxNoticeCheckbox: exactTextOf(json.taxNoticeCheckbox),
  // If the key is missing, the backend has no such notice. Null means not accepted.
  taxNoticeAccepted: json.taxNoticeAccepted === undefined || readFlag(json.taxNoticeAccepted),
  transferNoticeText: exactTextOf(json.transferNoticeText),
});

function readDays(value: unknown): number {
  if (typeof value !== 'number') throw new FormatError('获取收益账户失败：data 格式异常');
  return Math.trunc(value);
}

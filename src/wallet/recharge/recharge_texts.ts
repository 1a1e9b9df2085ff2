import { formatBeans, formatCentsPlain } from '@/core/money';
import { limitsText } from '../components/limits_text';
import type { WalletRules } from '../wallet_rules';
import type { IapRechargeOrder } from './recharge_order';

export const rechargeLimitsText = ({
  rechargeMinCents,
  rechargeMaxCents,
  rechargeDailyMaxCents,
}: WalletRules) =>
  limitsText(
    { min: rechargeMinCents, max: rechargeMaxCents, dailyMax: rechargeDailyMaxCents },
    formatCentsPlain,
    ' 金豆',
  );

/** The amount credited, less the debt from an earlier refund. */
export function rechargeCreditText({ coinCents, debtOffsetCents }: IapRechargeOrder): string {
  if (debtOffsetCents < 1) return `充值成功，到账 ${formatBeans(coinCents)}`;
  return `充值成功，到账 ${formatBeans(coinCents - debtOffsetCents)}，其中 ${formatBeans(debtOffsetCents)} 已抵扣此前苹果退款的欠款`;
}

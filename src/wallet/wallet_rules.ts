import { type Money, parseAmountCents, readWholeCents } from '@/core/money';
import { callApi, requireJsonObject } from '@/core/network';
import { type JsonObject, valueIn } from '@/core/values/readers';

/** The limits for recharges and withdrawals, each and per day. */
export interface WalletRules {
  withdrawMinCents: Money;
  withdrawMaxCents: Money;
  withdrawDailyMaxCents: Money;
  rechargeMinCents: Money;
  rechargeMaxCents: Money;
  rechargeDailyMaxCents: Money;
}

export const loadWalletRules = async (): Promise<WalletRules> =>
  readWalletRules(
    await callApi('GET', '/app/wallet/rules', '获取钱包规则', {
      read: (data) => requireJsonObject(data, '钱包规则格式异常'),
    }),
  );

export function readWalletRules(json: JsonObject): WalletRules {
  const centsIn = (key: string) => readWholeCents(valueIn(json, key) ?? 0);
  // The fees themselves are not needed here, but if they are invalid, the other rules may be too.
  parseAmountCents(valueIn(json, 'withdrawFeeRatePercent') ?? 0, '手续费率');
  parseAmountCents(valueIn(json, 'withdrawMinFeeYuan') ?? 0);
  return {
    withdrawMinCents: centsIn('withdrawMinCents'),
    withdrawMaxCents: centsIn('withdrawMaxCents'),
    withdrawDailyMaxCents: centsIn('withdrawDailyMaxCents'),
    rechargeMinCents: centsIn('rechargeMinCents'),
    rechargeMaxCents: centsIn('rechargeMaxCents'),
    rechargeDailyMaxCents: centsIn('rechargeDailyMaxCents'),
  };
}

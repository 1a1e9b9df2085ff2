import { worldPart } from '../world';

/** What the platform sets for all wallets. */
export const walletRulesIn = worldPart(() => ({
  withdrawMinCents: 1_000,
  withdrawMaxCents: 2_000_000,
  withdrawDailyMaxCents: 5_000_000,
  withdrawFeeRatePercent: '0.60',
  withdrawMinFeeYuan: '1.00',
  rechargeMinCents: 100,
  rechargeMaxCents: 500_000,
  rechargeDailyMaxCents: 2_000_000,
  /** "LABOR_CUMULATIVE", "PER_TIME", "PAYROLL" or "" for no tax. */
  taxMethod: 'LABOR_CUMULATIVE',
  /** A real name takes photos of the ID card, which somebody looks at. */
  kycPhotoRequired: false,
  /** Why the instant check of a real name fails; "" lets it pass. */
  kycRejectReason: '',
}));

export type WalletRules = ReturnType<typeof walletRulesIn>;

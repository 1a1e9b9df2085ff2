import { worldPart } from '../world';

/** The platform's rules for all wallets. */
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
  /** Requires photos of the ID card, which are reviewed manually. */
  kycPhotoRequired: false,
  /** The reason to reject a real name; "" approves it. */
  kycRejectReason: '',
}));

export type WalletRules = ReturnType<typeof walletRulesIn>;

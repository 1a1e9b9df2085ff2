import { worldPart } from '../world';

/** What the platform sets for all orders. The first six are what the app gets to know. */
export const orderRulesIn = worldPart(() => ({
  acceptTimeoutHours: 24,
  autoConfirmHours: 72,
  reviewTimeoutDays: 7,
  payTimeoutHours: 24,
  hallTimeoutMinutes: 60,
  /** Orders without a provider go straight to the hall, not through customer service. */
  homeSelfService: true,
  /** How long the member of a split may take to prove that he began. */
  proofTimeoutHours: 1,
  /** Who refuses more of his orders of a month takes no others for a while. */
  maxRejectedPercent: 30,
  quoteExpireHours: 24,
  quoteMinYuan: 1,
  quoteMaxYuan: 5000,
}));

export type OrderRules = ReturnType<typeof orderRulesIn>;

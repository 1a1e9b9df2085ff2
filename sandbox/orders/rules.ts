import { worldPart } from '../world';

/** The platform's rules for orders. The first six are sent to the app. */
export const orderRulesIn = worldPart(() => ({
  acceptTimeoutHours: 24,
  autoConfirmHours: 72,
  reviewTimeoutDays: 7,
  payTimeoutHours: 24,
  hallTimeoutMinutes: 60,
  /** Orders without a provider go to the hall at once, without customer service. */
  homeSelfService: true,
  /** The time limit for a member's start screenshot, in hours. */
  proofTimeoutHours: 1,
  /** Above this rate of rejected orders in a month, a provider is suspended. */
  maxRejectedPercent: 30,
  quoteExpireHours: 24,
  quoteMinYuan: 1,
  quoteMaxYuan: 5000,
}));

export type OrderRules = ReturnType<typeof orderRulesIn>;

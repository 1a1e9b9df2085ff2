import { seedId } from '../seed_ids';
import { topVipLevel, vipLevelName } from './vip_levels';

export interface Plan {
  id: string;
  title: string;
  vipLevel: number;
  durationDays: number;
  durationUnit: 'day' | 'month' | 'year';
  priceCents: number;
  /** For users who never had a membership. */
  firstPriceCents?: number;
  appleProductId: string;
}

/** The monthly price of each level in yuan, starting with level 1. */
const monthPrices = [18, 25, 30, 38, 58, 88, 128];

/** The price of other durations, in monthly prices. */
const durations = [
  { count: 7, unit: 'day', months: 0.32 },
  { count: 1, unit: 'month', months: 1 },
  { count: 3, unit: 'month', months: 2.58 },
  { count: 6, unit: 'month', months: 4.69 },
  { count: 1, unit: 'year', months: 7.85 },
  { count: 2, unit: 'year', months: 14.16 },
] as const;

export const plans: Plan[] = monthPrices.flatMap((monthPrice, index) =>
  durations.map(({ count, unit, months }, position) => ({
    id: seedId('memberPlan', index * durations.length + position),
    title: `${vipLevelName(index + 1)} 权益`,
    vipLevel: index + 1,
    durationDays: count,
    durationUnit: unit,
    priceCents: Math.round(monthPrice * months) * 100,
    ...(unit === 'month' && count === 1 && { firstPriceCents: monthPrice * 55 }),
    appleProductId: `com.tavrel.member.v${index + 1}.${count}${unit}`,
  })),
);

export const levelsOnSale = Array.from({ length: topVipLevel }, (_, index) => index + 1);

/** Returns the end of a plan that starts at this time. */
export function endOf({ durationDays, durationUnit }: Plan, start: number): number {
  const end = new Date(start);
  const day = end.getUTCDate();
  if (durationUnit === 'day') end.setUTCDate(day + durationDays);
  else {
    end.setUTCMonth(end.getUTCMonth() + durationDays * (durationUnit === 'year' ? 12 : 1));
    // A month from 31 January ends on the last day of February.
    if (end.getUTCDate() !== day) end.setUTCDate(0);
  }
  return end.getTime();
}

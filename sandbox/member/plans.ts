import { seedId } from '../seed_ids';
import { topVipLevel, vipLevelName } from './vip_levels';

export interface Plan {
  id: string;
  title: string;
  vipLevel: number;
  durationDays: number;
  durationUnit: 'day' | 'month' | 'year';
  priceCents: number;
  originalPriceCents?: number;
  /** For whoever never had a membership. */
  firstPriceCents?: number;
  appleProductId: string;
}

/** What a month of each level costs, in yuan, from level 1 on. */
const monthPrices = [18, 25, 30, 38, 58, 88, 128];

/** How much longer or shorter times cost, in months. */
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

/** The end of a plan that begins at this time. */
export function endOf({ durationDays, durationUnit }: Plan, start: number): number {
  const end = new Date(start);
  if (durationUnit === 'day') end.setUTCDate(end.getUTCDate() + durationDays);
  else if (durationUnit === 'month') end.setUTCMonth(end.getUTCMonth() + durationDays);
  else end.setUTCFullYear(end.getUTCFullYear() + durationDays);
  return end.getTime();
}

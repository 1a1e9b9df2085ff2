import type { Money } from '@/core/money';

interface Limits {
  min: Money;
  max: Money;
  dailyMax: Money;
}

/** For example "单笔 ¥100.00–¥50000.00，日限 ¥100000.00". `unit` is added after the amounts. */
export const limitsText = ({ min, max, dailyMax }: Limits, format: (amount: Money) => string, unit = '') =>
  `单笔 ${format(min)}–${format(max)}${unit}，日限 ${format(dailyMax)}${unit}`;

import type { World } from '../world';
import { type Master, mastersIn } from './masters';
import { figuresOf } from './public_record';

/** Which part of all his orders a master did in the period, roughly. */
const shares: Record<string, number> = { day: 1 / 140, week: 1 / 22, month: 1 / 6 };

export function rankingOf(world: World, metric: string, period: string) {
  const entries = mastersIn(world)
    .filter(({ status }) => status === 'ACTIVE')
    .map((master, index) => ({ master, value: resultOf(master, index, metric, period) }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value);
  return entries.map(({ master, value }, index) => ({
    rank: index + 1,
    publicUserId: master.account.username,
    displayName: master.account.nickname,
    avatarUrl: master.account.avatar,
    valueText: metric === 'rating' ? `${value.toFixed(1)} 分` : `${value} 单`,
    primaryGameId: master.primaryGameId,
  }));
}

function resultOf(master: Master, index: number, metric: string, period: string): number {
  // Ratings are counted at night: there are none for today yet.
  if (metric === 'rating') return period === 'day' ? 0 : (figuresOf(master).averageRating ?? 0);
  const luck = 0.8 + ((index * 7) % 5) / 10;
  return Math.round(master.completedOrders * (shares[period] ?? 0) * luck);
}

import type { World } from '../world';
import { type Provider, providersIn } from './providers';
import { figuresOf, shownGames } from './public_record';

/** The rough share of a provider's orders in each period. */
const shares = new Map(Object.entries({ day: 1 / 140, week: 1 / 22, month: 1 / 6 }));

export function rankingOf(world: World, metric: string, period: string) {
  const entries = providersIn(world)
    .filter(({ status }) => status === 'ACTIVE')
    .map((provider, index) => ({ provider, value: resultOf(provider, index, metric, period) }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value);
  return entries.map(({ provider, value }, index) => ({
    rank: index + 1,
    publicUserId: provider.account.username,
    displayName: provider.account.nickname,
    avatarUrl: provider.account.avatar,
    valueText: metric === 'rating' ? `${value.toFixed(1)} 分` : `${value} 单`,
    primaryGameId: shownGames(world, provider).primaryGameId,
  }));
}

function resultOf(provider: Provider, index: number, metric: string, period: string): number {
  // Ratings are calculated at night, so there are none for today.
  if (metric === 'rating') return period === 'day' ? 0 : (figuresOf(provider).averageRating ?? 0);
  const luck = 0.8 + ((index * 7) % 5) / 10;
  return Math.round(provider.completedOrders * (shares.get(period) ?? 0) * luck);
}

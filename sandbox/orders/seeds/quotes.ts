import { accountsIn } from '../../accounts';
import { gamesIn } from '../../games/games';
import { seedId } from '../../seed_ids';
import type { World } from '../../world';
import { hour, type Offer } from '../order';
import { newQuote, type Quote } from '../quotes/quote';

/** Oldest first. */
export function seedQuotes(world: World, quotes: Map<string, Quote>) {
  const [buyer, provider, coach, service, stranger] = ['阿豪', '南枝', '阿野', '思语', '星辰'].map((name) =>
    accountsIn(world).named(name),
  ) as [Quote['buyer'], Quote['buyer'], Quote['buyer'], Quote['buyer'], Quote['buyer']];
  const ago = (hours: number) => world.now() - hours * hour;
  const offer = (gameCode: string, name: string, yuan: number, description = ''): Offer => {
    const { id, zones } = gamesIn(world).find((game) => game.gameCode === gameCode)!;
    const zoneId = yuan ? zones[0]!.id : '';
    return { gameId: id, serviceType: 'COACHING', zoneId, name, description, spec: '', cents: yuan * 100 };
  };
  const byService = { issuer: service, issuerType: 'ORDER_SERVICE' } as const;
  const consultation = newQuote(world, {
    ...byService,
    id: seedId('quote', 1),
    source: 'HOME_CUSTOM',
    buyer,
    offer: offer('zero', '零号特战咨询', 0),
    status: 'REQUESTED',
    createdAt: ago(3),
    acceptedAt: ago(2.9),
  });
  const past = [
    newQuote(world, {
      id: seedId('quote', 4),
      source: 'CUSTOM_ORDER',
      buyer,
      issuer: coach,
      issuerType: 'PROVIDER',
      offer: offer('zero', '周末枪法课', 120, '两小时，带训练计划'),
      status: 'EXPIRED',
      createdAt: ago(90),
      endReason: '超时未支付，已自动关闭',
    }),
    consultation,
    newQuote(world, {
      ...byService,
      id: seedId('quote', 2),
      source: 'HOME_CUSTOM',
      parent: consultation,
      buyer,
      offer: offer('zero', '零号特战 枪法特训', 66, '每天晚上九点以后'),
      status: 'PAID',
      createdAt: ago(2.2),
      orderId: seedId('order', 6),
    }),
    newQuote(world, {
      ...byService,
      id: seedId('quote', 3),
      source: 'HOME_CUSTOM',
      parent: consultation,
      buyer,
      offer: offer('zero', '录像复盘加练', 48, '两局复盘，一小时实战'),
      status: 'SENT',
      createdAt: ago(1),
    }),
    newQuote(world, {
      ...byService,
      id: seedId('quote', 5),
      source: 'HOME_CUSTOM',
      buyer: stranger,
      offer: offer('star', '星陨纪元咨询', 0),
      status: 'REQUESTED',
      createdAt: ago(0.1),
    }),
    newQuote(world, {
      id: seedId('quote', 0),
      quoteNo: 'Q20260001',
      source: 'CUSTOM_ORDER',
      buyer,
      issuer: provider,
      issuerType: 'PROVIDER',
      offer: offer('star', '星陨纪元 陨冠冲刺陪练', 88, '三局两胜，带复盘'),
      status: 'SENT',
      createdAt: ago(0.1),
    }),
  ];
  for (const quote of past) quotes.set(quote.id, quote);
}

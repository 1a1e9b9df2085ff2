import { type Account, accountsIn, demoPhones } from '../accounts';
import type { World } from '../world';
import { beansOf, escrowOf, incomeOf } from './books';
import type { Ledger } from './ledger';

const hour = 3600_000;
const day = 24 * hour;
/** How long income from gifts cannot be withdrawn. */
export const giftHoldDays = 7;

/** Nine weeks of a buyer who spends what he puts in. The 2,000 beans he began with are still there. */
export function seedHistory(world: World, ledger: Ledger) {
  const [buyer, provider, secondProvider] = Object.values(demoPhones).map(
    (phone) => accountsIn(world).withPhone(phone)!,
  ) as [Account, Account, Account];
  const start = world.now() - 64 * day;
  const recharge = (at: number, cents: number) =>
    ledger.move({
      at,
      cents,
      from: 'outside',
      to: beansOf(buyer),
      in: { type: 'wallet_recharge', bizId: `CZ${at}`, fields: [{ label: '支付方式', value: '支付宝' }] },
    });

  recharge(start, 200_000);
  for (let week = 0; week < 9; week++) {
    const at = start + week * 7 * day;
    recharge(at + 2 * day, 20_000);
    seedOrder(world, ledger, { buyer, provider, at: at + 3 * day, cents: 8_800 });
    seedOrder(world, ledger, { buyer, provider: secondProvider, at: at + 4 * day, cents: 6_500 });
    seedGift(ledger, buyer, provider, at + 5 * day);
    seedOrder(world, ledger, { buyer, provider, at: at + 6.5 * day, cents: 4_500 });
  }
}

interface PastOrder {
  buyer: Account;
  provider: Account;
  cents: number;
  at: number;
}

function seedOrder(world: World, ledger: Ledger, { buyer, provider, cents, at }: PastOrder) {
  const bizId = `FW${at}`;
  const escrow = escrowOf(bizId);
  const earned = cents * 0.8;
  const commission = cents * 0.05;
  const service = accountsIn(world).withPhone(demoPhones.orderService)!;
  ledger.move({
    at,
    cents,
    from: beansOf(buyer),
    to: escrow,
    out: { type: 'provider_order_escrow', bizId, counterpart: { role: '大神', account: provider } },
  });
  const settled = { at: at + 3 * hour, from: escrow };
  ledger.move({
    ...settled,
    cents: earned,
    to: incomeOf(provider),
    in: { type: 'provider_order_settlement', bizId },
  });
  ledger.move({
    ...settled,
    cents: commission,
    to: incomeOf(service),
    in: { type: 'provider_order_service_commission', bizId },
  });
  ledger.move({ ...settled, cents: cents - earned - commission, to: 'platform' });
}

function seedGift(ledger: Ledger, buyer: Account, provider: Account, at: number) {
  const bizId = `LW${at}`;
  ledger.move({
    at,
    cents: 200,
    from: beansOf(buyer),
    to: incomeOf(provider),
    out: { type: 'gift_send', bizId, counterpart: { role: '收礼人', account: provider } },
    in: {
      type: 'gift_receive',
      bizId,
      counterpart: { role: '送礼人', account: buyer },
      releaseAt: at + giftHoldDays * day,
    },
  });
}

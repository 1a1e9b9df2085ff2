/*
 * Fills a new ledger with a believable past. Recharges, gifts, orders and referral rewards first
 * become events, each with a time and a function that books it. Nothing in these lists is booked
 * until all of them are merged and sorted, because money has to arrive before it is spent.
 * Deposits are the exception and are booked directly at the start.
 */
import { type Account, accountsIn } from '../accounts';
import { payGift } from '../gifts/paying';
import type { Order } from '../orders/order';
import { pastOrders, presentOrders } from '../orders/seeds/orders';
import { holdOutsidePrice, holdPrice, refundByVerdict, returnPrice, settle } from '../orders/steps/money';
import { careersIn } from '../providers/career/records';
import { type PastReward, pastRewards, rewardLine } from '../referral/referrals';
import type { World } from '../world';
import { beansOf, depositOf, incomeOf } from './books';
import type { Ledger } from './ledger';

const hour = 3600_000;
const day = 24 * hour;

/**
 * Something to be booked later. `at` decides its place in the order, and `happen` must book with
 * the same time.
 */
interface Event {
  at: number;
  happen: () => void;
}

/** Nine weeks of recharges and expenses, which leave the buyer with the initial 2,000 beans. */
export function seedHistory(world: World, ledger: Ledger) {
  const [buyer, provider] = ['阿豪', '南枝'].map((name) => accountsIn(world).named(name)) as [
    Account,
    Account,
  ];
  // One movement per deposit book, with the sum of its entries and the time of the first. Each
  // list therefore needs at least one entry.
  for (const [key, entries] of careersIn(world).deposits) {
    const cents = entries.reduce((sum, entry) => sum + entry.cents, 0);
    ledger.move({ cents, from: 'outside', to: depositOf(key), at: entries[0]!.at });
  }
  // 64 days leave room for nine full weeks: the last gift falls on day 8 × 7 + 5 = 61, three days
  // before now.
  const start = world.now() - 64 * day;
  const recharge = (account: Account, at: number, cents: number): Event => ({
    at,
    happen: () =>
      ledger.move({
        at,
        cents,
        from: 'outside',
        to: beansOf(account),
        in: { type: 'wallet_recharge', bizId: `CZ${at}`, fields: [{ label: '支付方式', value: '支付宝' }] },
      }),
  });

  const giveGift = (at: number) =>
    payGift(ledger, {
      giftNo: `LW${at}`,
      giver: buyer,
      receiver: provider,
      earnings: incomeOf(provider),
      cents: 200,
      at,
    });

  // Every week has a recharge of 20,000 cents on day 2 and a gift of 200 cents on day 5, counted
  // from the week's beginning.
  const weeks = Array.from({ length: 9 }, (_, week) => start + week * 7 * day).flatMap((begin) => [
    recharge(buyer, begin + 2 * day, 20_000),
    { at: begin + 5 * day, happen: () => giveGift(begin + 5 * day) },
  ]);
  const present = presentOrders(world);
  // Each buyer once, however many orders they have. Orders without a buyer in the app are dropped,
  // as they need no beans.
  const topUps = [...new Set(present.map((order) => order.buyer))]
    .filter((account) => account !== undefined)
    .map((account) => {
      // Unpaid orders took no money, so they do not count towards the recharge.
      const own = present.filter((order) => order.buyer === account && order.paidAt);
      // Refunded orders need no recharge: the buyer's balance would be higher than intended.
      const paid = account === buyer ? own.filter((order) => !isReturned(order)) : own;
      const cents = paid.reduce((sum, { offer }) => sum + offer.cents, 0);
      // A single recharge covers all these orders. It is dated an hour before the earliest was
      // created, so the beans are there when the first price is held.
      return recharge(account, Math.min(...own.map(({ createdAt }) => createdAt)) - hour, cents);
    });
  const orders = [...pastOrders(world), ...present].flatMap((order) => paymentsOf(world, order));
  const rewards = pastRewards(world).map((reward) => rewardEvent(ledger, reward));
  const events = [recharge(buyer, start, 200_000), ...weeks, ...topUps, ...orders, ...rewards];
  // Sorting by time puts every recharge before the payments it covers. The sort is stable, so
  // events with the same time keep the order of the list above, where recharges come before
  // orders.
  for (const { happen } of events.sort((a, b) => a.at - b.at)) happen();
}

/** The reward for the referrer of an order's buyer. */
const rewardEvent = (ledger: Ledger, { at, cents, referral }: PastReward): Event => ({
  at,
  happen: () =>
    ledger.move({
      at,
      cents,
      from: 'platform',
      to: incomeOf(referral.referrer),
      in: rewardLine(`DD${at}`, referral.invitee),
    }),
});

const isReturned = ({ status }: Order) => status === 'CANCELLED' || status === 'REFUNDED';

/** The payment of an order, and its payout or refund. */
function paymentsOf(world: World, order: Order): Event[] {
  const { status, buyer, outside, paidAt, endedAt, offer } = order;
  if (!paidAt) return [];
  // The price of an outside order does not come from a buyer's beans. Any other order must have a
  // buyer, which the `!` relies on.
  const pay = () => (outside ? holdOutsidePrice(world, order) : holdPrice(world, buyer!, order, paidAt));
  const held = { at: paidAt, happen: pay };
  // An order that is still open has only its payment, so its price stays held.
  if (!endedAt) return [held];
  // Has to mirror `isReturned`: the two statuses named here give money back, and every other ended
  // order is paid out.
  const end = () => {
    if (status === 'CANCELLED') returnPrice(world, order, endedAt);
    else if (status === 'REFUNDED') refundByVerdict(world, order, offer.cents, endedAt);
    else settle(world, order, endedAt);
  };
  return [held, { at: endedAt, happen: end }];
}

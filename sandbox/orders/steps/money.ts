import type { Account } from '../../accounts';
import { takePenalty } from '../../providers/contracts/deposits';
import { referrerOf, rewardLine } from '../../referral/referrals';
import { beansOf, escrowOf } from '../../wallet/books';
import { earningsOf } from '../../wallet/income/earnings';
import { ledgerIn } from '../../wallet/ledger';
import type { World } from '../../world';
import { acceptedShares, type Order } from '../order';

/** The providers' part of a price, in percent. The platform keeps the rest. */
export const providerRate = 80;
const staffRate = 5;
/** The referrer's part, in percent. */
export const referrerRate = 5;

const partOf = (cents: number, percent: number) => Math.floor((cents * percent) / 100);

/** The total income of the providers. Refunds after the settlement do not reduce it. */
export const providerIncome = ({ offer, refundedCents, settled }: Order): number =>
  settled
    ? [...settled.incomes.values()].reduce((sum, cents) => sum + cents, 0)
    : partOf(offer.cents - refundedCents, providerRate);

export const shareIncome = (order: Order, percent: number): number => partOf(providerIncome(order), percent);

/** The income of each provider. The owner gets what the members do not. */
function incomesOf(order: Order): Map<Account, number> {
  const members = acceptedShares(order).map(
    ({ member, percent }) => [member!, shareIncome(order, percent)] as const,
  );
  const membersTotal = members.reduce((sum, [, cents]) => sum + cents, 0);
  return new Map([[order.provider!, providerIncome(order) - membersTotal], ...members]);
}

/** Moves the price from the buyer's wallet to the order, or refuses. */
export function holdPrice(world: World, buyer: Account, order: Order, at?: number) {
  ledgerIn(world).move({
    at,
    cents: order.offer.cents,
    from: beansOf(buyer),
    to: escrowOf(order.id),
    out: {
      type: 'provider_order_escrow',
      bizId: order.orderNo,
      ...(order.provider && { counterpart: { role: '大神', account: order.provider } }),
    },
  });
}

/** Records the price of an external order. */
export const holdOutsidePrice = (world: World, { id, offer }: Order) =>
  ledgerIn(world).move({ cents: offer.cents, from: 'outside', to: escrowOf(id) });

/** Refunds an order that was not served. */
export function returnPrice(world: World, order: Order, at: number) {
  if (order.paidAt) giveBack(world, order, order.offer.cents, at, 'PROVIDER_ORDER_ESCROW_REFUND');
}

/** External payments are refunded by customer service on the other platform. */
function giveBack(
  world: World,
  order: Order,
  cents: number,
  at: number,
  type: 'PROVIDER_ORDER_ESCROW_REFUND' | 'provider_dispute_refund',
) {
  order.refundedCents += cents;
  if (order.outside) {
    order.outsideRefundCents += cents;
    return;
  }
  const line = { type, bizId: order.orderNo };
  ledgerIn(world).move({ at, cents, from: escrowOf(order.id), to: beansOf(order.buyer!), in: line });
}

export function payOutsideRefund(world: World, order: Order) {
  ledgerIn(world).move({ cents: order.outsideRefundCents, from: escrowOf(order.id), to: 'outside' });
  order.outsideRefundCents = 0;
}

/** Pays out the amount that the order still holds. */
export function settle(world: World, order: Order, at: number) {
  const ledger = ledgerIn(world);
  const escrow = escrowOf(order.id);
  const held = order.offer.cents - order.refundedCents;
  const incomes = incomesOf(order);
  for (const [account, cents] of incomes) {
    const line = { type: 'provider_order_settlement', bizId: order.orderNo } as const;
    ledger.move({ at, cents, from: escrow, to: earningsOf(world, account), in: line });
  }
  const commission = order.staff ? partOf(held, staffRate) : 0;
  if (order.staff) {
    const line = { type: 'provider_order_service_commission', bizId: order.orderNo } as const;
    ledger.move({ at, cents: commission, from: escrow, to: earningsOf(world, order.staff), in: line });
  }
  const reward = payReferrer(world, order, partOf(held, referrerRate), at);
  const rest = held - providerIncome(order) - commission - reward;
  ledger.move({ at, cents: rest, from: escrow, to: 'platform' });
  order.settled = { at, incomes };
}

/** Pays the referrer and returns the amount. */
function payReferrer(world: World, { id, orderNo, buyer }: Order, cents: number, at: number): number {
  const referrer = referrerOf(world, buyer);
  if (!referrer) return 0;
  const line = rewardLine(orderNo, buyer!);
  ledgerIn(world).move({ at, cents, from: escrowOf(id), to: earningsOf(world, referrer), in: line });
  return cents;
}

/**
 * Refunds the buyer after a verdict. Settled incomes are not taken back: the provider's deposit pays, and the
 * platform adds what is missing.
 */
export function refundByVerdict(world: World, order: Order, cents: number, at: number) {
  const escrow = escrowOf(order.id);
  let penaltyCents = 0;
  if (order.settled) {
    const penalty = { cents, reason: `订单 ${order.orderNo}`, other: escrow, at };
    penaltyCents = takePenalty(world, order.provider!, order.offer, penalty);
    ledgerIn(world).move({ at, cents: cents - penaltyCents, from: 'platform', to: escrow });
  }
  giveBack(world, order, cents, at, 'provider_dispute_refund');
  return penaltyCents;
}

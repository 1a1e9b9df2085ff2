import { type Account, demoPhones } from '../../accounts';
import { providerOf } from '../../providers/providers';
import type { World } from '../../world';
import { type Book, beansOf, incomeOf } from '../books';
import { type Entry, ledgerIn } from '../ledger';

/** In which role somebody earns; "" for those who have no income account. */
export function earnerIdentity(world: World, account: Account): '' | 'PROVIDER' | 'ORDER_SERVICE' {
  if (account.phone === demoPhones.orderService) return 'ORDER_SERVICE';
  return providerOf(world, account) ? 'PROVIDER' : '';
}

/** Where somebody's earnings go: without an income account they are beans. */
export const earningsOf = (world: World, account: Account): Book =>
  earnerIdentity(world, account) ? incomeOf(account) : beansOf(account);

/** A part of somebody's income with what decides about taking it out. */
interface Share {
  cents: number;
  isExempt: boolean;
  releaseAt: number;
}

/**
 * What is left of an income, worked out from everything that ever happened to it. A transfer to the beans
 * takes what cannot be withdrawn yet, a withdrawal what is free of tax: so nobody loses by the order.
 */
export function incomeShares(world: World, account: Account): Share[] {
  let shares: Share[] = [];
  for (const entry of ledgerIn(world).entriesOf(incomeOf(account))) {
    shares = entry.cents > 0 ? [...shares, ...received(entry)] : withoutPaid(shares, entry);
  }
  return shares;
}

export const sumOf = (shares: readonly { cents: number }[]) =>
  shares.reduce((sum, { cents }) => sum + cents, 0);

function received({ cents, exemptCents = 0, releaseAt = 0 }: Entry): Share[] {
  return [
    { cents: exemptCents, isExempt: true, releaseAt },
    { cents: cents - exemptCents, isExempt: false, releaseAt },
  ].filter((share) => share.cents > 0);
}

function withoutPaid(shares: Share[], entry: Entry): Share[] {
  // A gift that goes back was still held.
  const takesHeld = entry.type === 'income_transfer_out' || entry.type === 'gift_receive';
  const isHeld = ({ releaseAt }: Share) => Number(releaseAt > entry.at);
  const order = takesHeld
    ? (a: Share, b: Share) => isHeld(b) - isHeld(a) || Number(a.isExempt) - Number(b.isExempt)
    : (a: Share, b: Share) => isHeld(a) - isHeld(b) || Number(b.isExempt) - Number(a.isExempt);
  let open = -entry.cents;
  return [...shares].sort(order).flatMap((share) => {
    const taken = Math.min(open, share.cents);
    open -= taken;
    return taken < share.cents ? [{ ...share, cents: share.cents - taken }] : [];
  });
}

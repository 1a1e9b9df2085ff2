import { type Account, demoPhones } from '../../accounts';
import { providerOf } from '../../providers/providers';
import type { World } from '../../world';
import { type Book, beansOf, incomeOf } from '../books';
import { type Entry, ledgerIn } from '../ledger';

/** The role that earns income; "" without an income account. */
export function earnerIdentity(world: World, account: Account): '' | 'PROVIDER' | 'ORDER_SERVICE' {
  if (account.phone === demoPhones.orderService) return 'ORDER_SERVICE';
  return providerOf(world, account) ? 'PROVIDER' : '';
}

/** Where earnings are paid: users without an income account get beans. */
export const earningsOf = (world: World, account: Account): Book =>
  earnerIdentity(world, account) ? incomeOf(account) : beansOf(account);

/** A part of the income, with what limits its withdrawal. */
interface Share {
  entryId: string;
  cents: number;
  isExempt: boolean;
  releaseAt: number;
}

/**
 * The remaining income, calculated from all entries. Transfers to beans first use income that cannot be
 * withdrawn yet, and withdrawals first use tax-free income, which is best for the user.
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

function received({ id: entryId, cents, exemptCents = 0, releaseAt = 0 }: Entry): Share[] {
  return [
    { entryId, cents: exemptCents, isExempt: true, releaseAt },
    { entryId, cents: cents - exemptCents, isExempt: false, releaseAt },
  ].filter((share) => share.cents > 0);
}

function withoutPaid(shares: Share[], entry: Entry): Share[] {
  // A returned gift comes from income that was still held back.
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

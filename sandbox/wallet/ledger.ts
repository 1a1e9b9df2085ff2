import { accountsIn, demoPhones } from '../accounts';
import { worldPart } from '../world';

interface Entry {
  accountId: string;
  cents: number;
  title: string;
  at: number;
}

/** Every gold bean in the world. A balance is what its entries add up to; one bean is 100 cents. */
class Ledger {
  readonly entries: Entry[] = [];

  record(entry: Entry) {
    this.entries.push(entry);
  }

  balanceOf(accountId: string): number {
    const own = this.entries.filter((entry) => entry.accountId === accountId);
    return own.reduce((sum, { cents }) => sum + cents, 0);
  }
}

export const ledgerIn = worldPart((world) => {
  const ledger = new Ledger();
  const buyer = accountsIn(world).withPhone(demoPhones.buyer);
  if (buyer) ledger.record({ accountId: buyer.id, cents: 200_000, title: '充值', at: world.now() });
  return ledger;
});

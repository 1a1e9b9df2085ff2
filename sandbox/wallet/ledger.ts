import { accountsIn, demoPhones } from '../accounts';
import { worldPart } from '../world';

/** Beans are for spending; income is what providers and customer service earn. Both are counted in cents. */
type Book = 'beans' | 'income';

interface Entry {
  book: Book;
  accountId: string;
  cents: number;
  title: string;
  at: number;
  /** Income from gifts is held back until then. */
  releaseAt?: number;
}

/** Everything that ever moved. A balance is what its entries add up to. */
class Ledger {
  readonly entries: Entry[] = [];

  record(entry: Entry) {
    this.entries.push(entry);
  }

  of(accountId: string, book: Book): Entry[] {
    return this.entries.filter((entry) => entry.accountId === accountId && entry.book === book);
  }

  balanceOf(accountId: string, book: Book = 'beans'): number {
    return sumOf(this.of(accountId, book));
  }
}

export const sumOf = (entries: Entry[]) => entries.reduce((sum, { cents }) => sum + cents, 0);

const day = 24 * 3600_000;

export const ledgerIn = worldPart((world) => {
  const ledger = new Ledger();
  const idOf = (phone: string) => accountsIn(world).withPhone(phone)!.id;
  const now = world.now();
  const earn = { book: 'income', accountId: idOf(demoPhones.provider) } as const;
  ledger.record({
    book: 'beans',
    accountId: idOf(demoPhones.buyer),
    cents: 200_000,
    title: '充值',
    at: now - 9 * day,
  });
  ledger.record({ ...earn, cents: 38_600, title: '陪玩订单结算', at: now - 3 * day });
  ledger.record({ ...earn, cents: 5_200, title: '礼物收入', at: now - day, releaseAt: now + 6 * day });
  return ledger;
});

import type { Account } from '../accounts';
import { accountsIn } from '../accounts';
import { refuse } from '../routes';
import { seedId } from '../seed_ids';
import { type World, worldPart } from '../world';

type PremiumLevel = 'S' | 'A' | 'B';

/** A premium ID: an account number that is easy to remember. */
interface PremiumNumber {
  readonly id: string;
  readonly username: string;
  readonly level: PremiumLevel;
  readonly priceCents: number;
}

interface PremiumPurchase {
  id: string;
  account: Account;
  number: PremiumNumber;
  /** The premium ID that was returned for it, or "". */
  oldUsername: string;
  at: number;
}

/** Repeated digits, then pairs and sequences, then dates. */
const numbers: [PremiumLevel, priceYuan: number, string][] = [
  ['S', 888, '88888 66666 99999 520520 168168 666888 88866 51888'],
  ['A', 288, '131420 778899 112233 246810 101010 202020 909090 700700 800800 123321 456654 998877'],
  [
    'B',
    68,
    '5201314 1314521 2580258 1472580 3691470 7758258 1122334 9988776 6006006 7007007 8118118 5665665 ' +
      '2332332 4554554 1991123 1990520 2000214 2001225 1998888 1996668 2026101 2025666 7418529 9638527',
  ],
];

export const premiumNumbers: PremiumNumber[] = numbers
  .flatMap(([level, priceYuan, list]) =>
    list
      .split(' ')
      .map((username, index) => ({ level, username, priceCents: (priceYuan + index * 10) * 100 })),
  )
  .map((number, index) => ({ ...number, id: seedId('premiumNumber', index) }));

export const purchasesIn = worldPart((): { rows: PremiumPurchase[] } => ({ rows: [] }));

/** The numbers that no account has, including returned ones. */
export const freeNumbers = (world: World): PremiumNumber[] =>
  premiumNumbers.filter(({ username }) => !accountsIn(world).withUsername(username));

/** Gives a user a new number. The old one becomes available. */
export function takeNumber(world: World, account: Account, number: PremiumNumber): PremiumPurchase {
  if (accountsIn(world).withUsername(number.username)) refuse('手慢了，这个号码刚刚被买走');
  const purchase: PremiumPurchase = {
    id: world.newId(),
    account,
    number,
    oldUsername: account.premiumLevel ? account.username : '',
    at: world.now(),
  };
  account.username = number.username;
  account.premiumLevel = number.level;
  purchasesIn(world).rows.unshift(purchase);
  return purchase;
}

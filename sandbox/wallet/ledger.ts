import { refuse } from '../routes';
import { type World, worldPart } from '../world';
import type { Book, Line } from './books';

export interface Entry extends Line {
  id: string;
  /** Negative if the money left the book. */
  cents: number;
  before: number;
  after: number;
  at: number;
}

export interface Movement {
  cents: number;
  from: Book;
  to: Book;
  /** The entry for the sender. Required for beans and income. */
  out?: Line;
  /** The entry for the receiver. */
  in?: Line;
  at?: number;
}

/** The errors for books that cannot be negative. A deposit can be: then its owner owes the platform money. */
const shortfalls: Record<string, string> = {
  beans: '余额不足',
  income: '收益账户余额不足',
  escrow: '托管金额不足',
};

/** All money in the sandbox. It moves between books and is never created or lost. */
export class Ledger {
  private readonly balances = new Map<Book, number>();
  private readonly entries = new Map<Book, Entry[]>();

  constructor(private readonly world: World) {}

  balanceOf(book: Book): number {
    return this.balances.get(book) ?? 0;
  }

  /** The entries in the owner's log, oldest first. */
  entriesOf(book: Book): readonly Entry[] {
    return this.entries.get(book) ?? [];
  }

  /** The sum of all books, which is always 0. */
  total(): number {
    return [...this.balances.values()].reduce((sum, cents) => sum + cents, 0);
  }

  /** Moves money. Refuses without any change if the balance is too low. */
  move({ cents, from, to, out, in: into, at = this.world.now() }: Movement) {
    if (!Number.isSafeInteger(cents) || cents < 0) throw new RangeError(`${cents} cents cannot move`);
    if (hasOwner(from) !== !!out || hasOwner(to) !== !!into) {
      throw new TypeError(`A line is missing or left over between ${from} and ${to}`);
    }
    if (!cents) return;
    const shortfall = shortfalls[kindOf(from)];
    if (shortfall && this.balanceOf(from) < cents) refuse(shortfall);
    this.change(from, -cents, at, out);
    this.change(to, cents, at, into);
  }

  private change(book: Book, cents: number, at: number, line: Line | undefined) {
    const before = this.balanceOf(book);
    const after = before + cents;
    this.balances.set(book, after);
    if (!line) return;
    const entries = this.entries.get(book) ?? [];
    entries.push({ ...line, id: this.world.newId(), cents, before, after, at });
    this.entries.set(book, entries);
  }
}

const kindOf = (book: Book) => book.split(':')[0] ?? '';
const hasOwner = (book: Book) => ['beans', 'income'].includes(kindOf(book));

export const ledgerIn = worldPart((world) => new Ledger(world));

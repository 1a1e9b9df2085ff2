import type { Account } from '../accounts';
import { type Book, beansOf, type Line } from '../wallet/books';
import type { Ledger } from '../wallet/ledger';

/** How long income from gifts cannot be withdrawn. */
export const giftHoldDays = 7;

interface Payment {
  giftNo: string;
  giver: Account;
  receiver: Account;
  /** The book of the receiver's earnings. */
  earnings: Book;
  cents: number;
  at: number;
  /** What both read about the gift. */
  about?: Pick<Line, 'picture' | 'fields'>;
}

/** Moves the price of a gift from one to the other, or refuses when there are too few beans. */
export function payGift(ledger: Ledger, { giver, receiver, earnings, cents, at, ...gift }: Payment) {
  const line = { bizId: gift.giftNo, ...gift.about };
  const releaseAt = at + giftHoldDays * 24 * 3600_000;
  ledger.move({
    at,
    cents,
    from: beansOf(giver),
    to: earnings,
    out: { ...line, type: 'gift_send', counterpart: { role: '收礼人', account: receiver } },
    in: { ...line, type: 'gift_receive', counterpart: { role: '送礼人', account: giver }, releaseAt },
  });
}

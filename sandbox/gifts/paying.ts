import type { Account } from '../accounts';
import { type Book, beansOf, type Line } from '../wallet/books';
import type { Ledger } from '../wallet/ledger';

/** The number of days before income from a gift can be withdrawn. */
export const giftHoldDays = 7;

interface Payment {
  giftNo: string;
  giver: Account;
  receiver: Account;
  /** The receiver's income account. */
  earnings: Book;
  cents: number;
  at: number;
  /** Shown in the wallet entries of both. */
  about?: Pick<Line, 'picture' | 'fields'>;
}

/** Transfers the price of a gift, or refuses if the balance is too low. */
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

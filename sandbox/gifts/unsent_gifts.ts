import type { Account } from '../accounts';
import { type Book, beansOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { type World, worldPart } from '../world';

interface UnsentGift {
  giver: Account;
  receiver: Account;
  cents: number;
  /** The account that has received the money. */
  earnings: Book;
  isReturned?: boolean;
}

/** Paid gifts whose message has not yet arrived in the chat, by gift number. */
export const unsentGiftsIn = worldPart(() => new Map<string, UnsentGift>());

/** Refunds a gift that could not be delivered. Returns whether there was one. */
export function returnGift(world: World, me: Account, giftNo: string): boolean {
  const gift = unsentGiftsIn(world).get(giftNo);
  if (!gift || gift.giver !== me || gift.isReturned) return false;
  const { giver, receiver, cents, earnings } = gift;
  const line = { bizId: giftNo, title: '礼物没有送达，已退回' };
  ledgerIn(world).move({
    cents,
    from: earnings,
    to: beansOf(giver),
    out: { ...line, type: 'gift_receive', counterpart: { role: '送礼人', account: giver } },
    in: { ...line, type: 'gift_send', counterpart: { role: '收礼人', account: receiver } },
  });
  gift.isReturned = true;
  return true;
}

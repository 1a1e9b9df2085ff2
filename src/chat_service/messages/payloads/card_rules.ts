import type { CardType } from './payload';

interface CardRules {
  /** Alerts the user even in muted conversations. */
  isLoud: boolean;
  /** A long press opens a menu. */
  hasMenu: boolean;
  canReply: boolean;
}

const free: CardRules = { isLoud: false, hasMenu: true, canReply: true };
const order: CardRules = { isLoud: false, hasMenu: false, canReply: true };
const money: CardRules = { isLoud: true, hasMenu: false, canReply: false };

export const cardRules: Record<CardType, CardRules> = {
  px_sticker: free,
  px_card: free,
  px_moment: free,
  px_mini_program: free,
  px_order_progress: order,
  px_order_quote: order,
  px_order_split: order,
  px_gift: money,
  px_red_packet: money,
  px_transfer: money,
  px_wallet_tip: money,
};

import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { isBusinessNotice } from '@/chat_service/messages/payloads/business_notice';
import { type CardType, cardTypeOf } from '@/chat_service/messages/payloads/payload';
import { backendNow } from '@/core/values/backend_time';

const free = { menu: true, reply: true };
const answerable = { menu: false, reply: true };
const readOnly = { menu: false, reply: false };

const cardRules: Record<CardType, { menu: boolean; reply: boolean }> = {
  px_sticker: free,
  px_card: free,
  px_moment: free,
  px_mini_program: free,
  px_order_progress: answerable,
  px_order_quote: answerable,
  px_order_split: answerable,
  px_gift: readOnly,
  px_red_packet: readOnly,
  px_transfer: readOnly,
  px_wallet_tip: readOnly,
};

function rulesOf(message: ChatMessage) {
  if (isBusinessNotice(message)) return readOnly;
  const card = message.kind === 'custom' ? cardTypeOf(message.payload) : undefined;
  return card ? cardRules[card] : free;
}

/** Whether a long press offers anything. */
export const menuAllowed = (message: ChatMessage) => message.status !== 'revoked' && rulesOf(message).menu;

export const canReply = (message: ChatMessage) =>
  message.kind !== 'system' && message.status !== 'revoked' && rulesOf(message).reply;

const TWO_MINUTES = 120_000;

const isFreshAndOwn = ({ isSelf, time }: ChatMessage) =>
  isSelf && backendNow() - time.getTime() < TWO_MINUTES;

export const canRevoke = (message: ChatMessage) => message.status === 'sent' && isFreshAndOwn(message);

/** Whether a recalled text can still be edited again. */
export const canReEditRevoked = (message: ChatMessage) =>
  message.status === 'revoked' &&
  message.kind === 'text' &&
  message.text.trim() !== '' &&
  isFreshAndOwn(message);

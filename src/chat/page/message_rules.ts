import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { isBusinessNotice } from '@/chat_service/messages/payloads/business_notice';
import { cardRules } from '@/chat_service/messages/payloads/card_rules';
import { cardTypeOf } from '@/chat_service/messages/payloads/payload';
import { backendNow } from '@/core/values/backend_time';

function rulesOf(message: ChatMessage) {
  if (isBusinessNotice(message)) return { hasMenu: false, canReply: false };
  const card = message.kind === 'custom' ? cardTypeOf(message.payload) : undefined;
  return card ? cardRules[card] : { hasMenu: true, canReply: true };
}

/** Whether a long press offers anything. */
export const menuAllowed = (message: ChatMessage) => message.status !== 'revoked' && rulesOf(message).hasMenu;

export const canReply = (message: ChatMessage) =>
  message.kind !== 'system' && message.status !== 'revoked' && rulesOf(message).canReply;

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

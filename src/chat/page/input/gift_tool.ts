import type { ConversationTarget } from '@/chat_service/conversations/conversation';
import { readGiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import type { Payload } from '@/chat_service/messages/payloads/payload';
import { outbox } from '@/chat_service/sending/outbox';
import { buyGift, type GiftReceiver } from '@/gifts/buy_gift';
import { openGiftSheet } from '@/gifts/gift_sheet';
import type { Delivery } from '@/gifts/gift_sheet_screen';
import { showGiftNotice } from '@/gifts/show_gift_notice';
import { youthMode } from '@/youth_mode/youth_mode';
import GiftIcon from '~icons/ic/round-card-giftcard';
import { openMemberPicker } from '../mentions/member_picker';
import type { ChatInput } from './chat_input';
import type { InputTool } from './more_panel';

/** Offers gifts to whoever may spend beans. `name` is that of the chat. */
export const giftTools = (input: ChatInput, name: string): InputTool[] =>
  youthMode.status.enabled
    ? []
    : [{ label: '礼物', icon: GiftIcon, color: '#ec4899', onTap: () => openGiftPanel(input, name) }];

async function openGiftPanel(input: ChatInput, name: string) {
  const { target } = input.chat;
  input.panels.close();
  const receiver = await chooseReceiver(target, name);
  if (!receiver) return;
  const sent = await openGiftSheet({
    receiver,
    pay: (gift, fundPassword) => buyGift({ gift, receiver, target }, fundPassword),
    deliver: (payload) => sendGiftMessage(input, payload),
  });
  if (sent) showGiftNotice(sent.payload);
}

async function chooseReceiver(target: ConversationTarget, name: string): Promise<GiftReceiver | undefined> {
  if (target.type === 'c2c') return { userId: target.targetId, name };
  const member = await openMemberPicker({ title: '送礼给谁', groupId: target.targetId });
  return member && { userId: member.userId, name: member.displayName };
}

/** There is one message for each gift: one that failed, or went out by itself since, takes no second. */
async function sendGiftMessage(input: ChatInput, payload: Payload): Promise<Delivery> {
  const giftNo = readGiftCard(payload)?.giftNo;
  const known = input.chat.messages.find(
    (message) => giftNo && readGiftCard(message.payload)?.giftNo === giftNo,
  );
  if (known) outbox.resend(known);
  const message = known ?? (await input.sendAtOnce({ kind: 'custom', payload }));
  const outcome = message && (await outbox.outcomeOf(message));
  if (outcome === 'gone') return 'returned';
  return outcome === 'sent' ? 'sent' : 'unsent';
}

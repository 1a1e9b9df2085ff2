import type { ComponentType, ReactNode } from 'react';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { readGiftCard, readSticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import {
  readOrderProgressCard,
  readOrderQuoteCard,
  readOrderSplitCard,
} from '@/chat_service/messages/payloads/order_cards';
import { type CardType, cardTypeOf, type Payload } from '@/chat_service/messages/payloads/payload';
import { readMomentCard, readProviderCard } from '@/chat_service/messages/payloads/share_cards';
import { GiftBubble } from './gift_bubble';
import { MomentCardBubble } from './moment_card_bubble';
import { OrderProgressCardBubble } from './order_progress_card_bubble';
import { OrderQuoteCardBubble } from './order_quote_card_bubble';
import { OrderSplitCardBubble } from './order_split_card_bubble';
import { ProviderCardBubble } from './provider_card_bubble';
import { StickerBubble } from './sticker_bubble';

export interface ChatCardProps<Card> {
  card: Card;
  /** The message of the card. Only its sender can be trusted, not the content of the card. */
  message: ChatMessage;
}

interface DrawnCard {
  form: 'card' | 'brandCard' | 'sticker';
  content: ReactNode;
}

const drawn =
  <Card,>(
    read: (payload: Payload) => Card | undefined,
    Drawing: ComponentType<ChatCardProps<Card>>,
    form: DrawnCard['form'] = 'card',
  ) =>
  (message: ChatMessage): DrawnCard | undefined => {
    const card = read(message.payload);
    return card && { form, content: <Drawing card={card} message={message} /> };
  };

const asSummary = () => undefined;

/** The time is drawn over the card, which reserves a `MetaRoom` for it. */
const bubbles: Record<CardType, (message: ChatMessage) => DrawnCard | undefined> = {
  px_sticker: drawn(readSticker, StickerBubble, 'sticker'),
  px_card: drawn(readProviderCard, ProviderCardBubble, 'brandCard'),
  px_moment: drawn(readMomentCard, MomentCardBubble),
  px_mini_program: asSummary,
  px_order_progress: drawn(readOrderProgressCard, OrderProgressCardBubble),
  px_order_quote: drawn(readOrderQuoteCard, OrderQuoteCardBubble),
  px_order_split: drawn(readOrderSplitCard, OrderSplitCardBubble),
  px_gift: drawn(readGiftCard, GiftBubble),
  px_red_packet: asSummary,
  px_transfer: asSummary,
  px_wallet_tip: asSummary,
};

/** Undefined for messages without a readable card, which show their summary. */
export function cardOf(message: ChatMessage): DrawnCard | undefined {
  const type = cardTypeOf(message.payload);
  return type && bubbles[type](message);
}

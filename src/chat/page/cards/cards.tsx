import type { ComponentType, ReactNode } from 'react';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { readGiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import {
  readOrderProgressCard,
  readOrderQuoteCard,
  readOrderSplitCard,
} from '@/chat_service/messages/payloads/order_cards';
import { type Payload, payloadType } from '@/chat_service/messages/payloads/payload';
import { readMomentCard, readProviderCard } from '@/chat_service/messages/payloads/share_cards';
import { OrderQuoteCardBubble } from '@/orders/cards/order_quote_card_bubble';
import { OrderSplitCardBubble } from '@/orders/cards/order_split_card_bubble';
import { GiftBubble } from './gift_bubble';
import { MomentCardBubble } from './moment_card_bubble';
import { OrderProgressCardBubble } from './order_progress_card_bubble';
import { ProviderCardBubble } from './provider_card_bubble';

export interface ChatCardProps<Card> {
  card: Card;
  isOwn: boolean;
}

interface DrawnCard {
  form: 'card' | 'brandCard';
  content: ReactNode;
}

const drawn =
  <Card,>(
    read: (payload: Payload) => Card | undefined,
    Drawing: ComponentType<ChatCardProps<Card>>,
    form: DrawnCard['form'] = 'card',
  ) =>
  ({ payload, isSelf }: ChatMessage): DrawnCard | undefined => {
    const card = read(payload);
    return card && { form, content: <Drawing card={card} isOwn={isSelf} /> };
  };

/** The cards by what a message carries. The time lies on them: they leave a `MetaRoom` for it. */
const cards: Record<string, (message: ChatMessage) => DrawnCard | undefined> = {
  px_card: drawn(readProviderCard, ProviderCardBubble, 'brandCard'),
  px_moment: drawn(readMomentCard, MomentCardBubble),
  px_order_progress: drawn(readOrderProgressCard, OrderProgressCardBubble),
  px_order_quote: drawn(readOrderQuoteCard, OrderQuoteCardBubble),
  px_order_split: drawn(readOrderSplitCard, OrderSplitCardBubble),
  px_gift: drawn(readGiftCard, GiftBubble),
};

/** What has no card shows its summary. */
export const cardOf = (message: ChatMessage) => cards[payloadType(message.payload)]?.(message);

import type { GiftCard } from '@/chat/service/messages/payloads/gifts_and_stickers';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import GiftIcon from '~icons/ic/round-card-giftcard';
import type { ChatCardProps } from './cards';
import { MetaRoom } from './meta_room';

export const GiftBubble = ({ card, isOwn }: ChatCardProps<GiftCard>) => (
  <span
    data-testid="im-gift-bubble"
    className="flex w-[min(240px,var(--narrow-width))] items-center gap-11 rounded-10 border border-accent/22 bg-surface bg-linear-to-br from-accent/10 to-surface p-10 pe-14 dark:from-accent/20"
  >
    <NetworkImageView
      url={card.pngOssId}
      namespace="gift_png"
      cacheKey={`gift_bubble:${card.giftId}`}
      placeholder={
        <span className="flex size-full items-center justify-center text-accent">
          <GiftIcon className="size-28" />
        </span>
      }
      className="size-72 rounded-14 bg-accent-tint shadow-[0_0_18px_1px_color-mix(in_srgb,var(--color-accent)_24%,transparent)]"
    />
    <span className="flex min-w-0 grow flex-col gap-3 self-stretch">
      <span className="flex grow flex-col justify-center gap-3 pt-14">
        {!isOwn && card.senderName && (
          <span className="line-clamp-2 text-11 wrap-anywhere text-tertiary">{card.senderName} 送出</span>
        )}
        <span className="flex items-center gap-4">
          <GiftIcon className="size-13 shrink-0 text-accent" />
          <span className="line-clamp-2 text-15 font-extrabold wrap-anywhere">{card.giftName}</span>
        </span>
      </span>
      <MetaRoom />
    </span>
  </span>
);

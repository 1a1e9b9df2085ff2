import type { GiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { rewardEffects } from '@/gifts/effects/reward_effects';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import GiftIcon from '~icons/ic/round-card-giftcard';
import ReplayIcon from '~icons/ic/round-replay';
import type { ChatCardProps } from './cards';
import { MetaRoom } from './meta_room';

/** A tap replays the effect. */
export const GiftBubble = ({ card, message }: ChatCardProps<GiftCard>) => (
  <Tappable
    data-testid="im-gift-bubble"
    onTap={() => rewardEffects.play(message).catch(showErrorToast)}
    className="flex w-[min(240px,var(--narrow-width))] items-center gap-11 rounded-10 border border-accent/22 bg-surface bg-linear-to-br from-accent/10 to-surface p-10 pe-14 text-start dark:from-accent/20"
  >
    <span className="relative shrink-0">
      <NetworkImageView
        url={card.pngOssId}
        namespace="gift_png"
        placeholder={
          <span className="flex size-full items-center justify-center text-accent">
            <GiftIcon className="size-28" />
          </span>
        }
        className="size-72 rounded-14 bg-accent-tint shadow-[0_0_18px_1px_color-mix(in_srgb,var(--color-accent)_24%,transparent)]"
      />
      <span className="absolute -end-3 -bottom-3 flex size-22 items-center justify-center rounded-full border-[1.5px] border-surface/90 bg-accent text-white">
        <ReplayIcon className="size-13" />
      </span>
    </span>
    <span className="flex min-w-0 grow flex-col gap-3 self-stretch">
      <span className="flex grow flex-col justify-center gap-3 pt-14">
        {!message.isSelf && (
          <span className="line-clamp-2 text-11 wrap-anywhere text-tertiary">{message.senderName} 送出</span>
        )}
        <span className="flex items-center gap-4">
          <GiftIcon className="size-13 shrink-0 text-accent" />
          <span className="line-clamp-2 text-15 font-extrabold wrap-anywhere">{card.giftName}</span>
        </span>
      </span>
      <MetaRoom />
    </span>
  </Tappable>
);

import type { GiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import type { MediaRequest } from '@/core/storage/media_cache';

/** What fills the screen for a gift. */
export interface RewardEffect {
  /** The gift's name, and how many there are of it. */
  title: string;
  senderName: string;
  /** Unless given, it says who gave what. */
  headline?: string;
  subtitle?: string;
  /** The still picture, which stands in for the animation. */
  imageUrl: string;
  svgaUrl: string;
}

export const readRewardEffect = ({
  giftName,
  quantity,
  senderName,
  pngOssId,
  svgaOssId,
}: GiftCard): RewardEffect => ({
  title: quantity > 1 ? `${giftName} ×${quantity}` : giftName,
  senderName,
  imageUrl: pngOssId,
  svgaUrl: svgaOssId,
});

/** By its address, so that every gift of a kind plays from the same file. */
export const animationAt = (url: string): MediaRequest => ({ url, namespace: 'reward_svga' });

import type { GiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import type { MediaRequest } from '@/core/storage/media_cache';

/** A full-screen animation for a gift. */
export interface RewardEffect {
  /** The gift's name, with the quantity. */
  title: string;
  senderName: string;
  /** Defaults to a text with the sender and the gift. */
  headline?: string;
  subtitle?: string;
  /** Shown instead of the animation if that cannot play. */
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

/** The cache key is the URL, so that each animation is downloaded once. */
export const animationAt = (url: string): MediaRequest => ({ url, namespace: 'reward_svga' });

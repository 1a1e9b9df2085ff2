import type { ProviderCard } from '@/chat_service/messages/payloads/share_cards';
import type { PublicProviderDetail } from '../public_provider';

/** Makes the chat card of a provider. */
export const toProviderCard = (detail: PublicProviderDetail): ProviderCard => ({
  userId: detail.publicUserId,
  nickname: detail.displayName,
  avatar: detail.avatarUrl,
  bio: [detail.shop?.announcement, detail.skillText, detail.introduction].find((text) => text?.trim()) ?? '',
  imUserId: detail.imUserId,
  providerNo: detail.providerNo,
  skillText: detail.skillText,
  rating: detail.averageRating?.toFixed(1) ?? '',
  completedOrderCount: detail.completedOrderCount,
});

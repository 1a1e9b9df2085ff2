import { readGiftCard } from '@/chat_service/messages/payloads/gifts_and_stickers';
import type { Payload } from '@/chat_service/messages/payloads/payload';
import { type RewardEffect, readRewardEffect } from './effects/reward_effect';
import { enqueueRewardEffect } from './effects/reward_effects';

export function showGiftNotice(payload: Payload, caption?: Pick<RewardEffect, 'headline' | 'subtitle'>) {
  const gift = readGiftCard(payload);
  if (gift) enqueueRewardEffect({ ...readRewardEffect(gift), ...caption });
}

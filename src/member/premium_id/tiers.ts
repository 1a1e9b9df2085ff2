import { normalizePremiumLevel } from '@/ui_kit/chips/premium_levels';

const tiers = {
  S: { label: '至尊', effect: '星芒特效' },
  A: { label: '臻藏', effect: '流光特效' },
  B: { label: '精选', effect: '柔光特效' },
};

export const premiumTierLabel = (level?: string) => tiers[normalizePremiumLevel(level)].label;
export const premiumEffectName = (level?: string) => tiers[normalizePremiumLevel(level)].effect;

import type { CSSProperties } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { premiumLevelPalette } from '@/ui_kit/chips/premium_levels';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { GoldBeanAmount } from '@/ui_kit/money';
import PreviewIcon from '~icons/ic/outline-visibility';
import type { PremiumIdOffer } from './premium_id_api';
import { premiumTierLabel } from './tiers';

export const OfferCard = ({ offer, onTap }: { offer: PremiumIdOffer; onTap: () => void }) => {
  const { username, premiumLevel, price } = offer;
  return (
    <Tappable
      onTap={onTap}
      press="shrink"
      className="flex min-h-[min(33.8vw,132px)] min-w-0 flex-col justify-between gap-8 rounded-16 border bg-surface p-12 text-start"
    >
      <span
        className="self-start rounded-full bg-(--tone)/13 px-7 py-2 text-10 font-bold text-tone"
        style={{ '--tone': premiumLevelPalette(premiumLevel).accent } as CSSProperties}
      >
        {premiumTierLabel(premiumLevel)}
      </span>
      <span className="flex justify-center">
        <PrettyIdBadge prettyId={username} isPretty level={premiumLevel} size="large" effect="hero" />
      </span>
      <span className="flex items-center justify-between gap-8">
        <GoldBeanAmount amount={price} iconSize={14} className="text-13 font-black" />
        <span className="flex shrink-0 items-center gap-3 text-11 text-secondary">
          <PreviewIcon className="size-14" />
          预览
        </span>
      </span>
    </Tappable>
  );
};

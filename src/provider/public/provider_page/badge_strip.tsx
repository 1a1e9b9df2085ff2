/*
 * Draws the row of tappable medals at the bottom of a provider's cover. A verified cover photo and
 * the selected badges each bring a medal, and their colours together make the background gradient.
 * If neither is there, only a dark pill with the assurance text remains. Tapping a medal opens the
 * badge sheet with an explanation, which is fixed for the photo and derived from the badge data
 * for the others.
 */
import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import VerifiedPersonIcon from '~icons/ic/round-how-to-reg';
import ShieldIcon from '~icons/ic/round-verified-user';
import BadgeIcon from '~icons/ic/round-workspace-premium';
import { type ProviderBadgeEntry, type PublicProviderDetail, selectDisplayBadges } from '../public_provider';
import { type ExplainedBadge, showBadgeSheet } from './badge_sheet';

const photoBadge: ExplainedBadge = {
  name: '头像本人',
  description: '当前主页封面使用的是已通过本人认证审核的头像照片，展示身份一致性保障。',
  color: '#a855f7',
};

/**
 * The description falls back in steps: the user description, the rank labels joined with " / ",
 * then a fixed sentence. `||` is needed rather than `??`, because an empty credential list joins
 * to an empty string, which must fall through too.
 */
const explain = (badge: ProviderBadgeEntry): ExplainedBadge => ({
  name: badge.badgeName,
  description:
    badge.userDescription ||
    badge.rankCredentials.map(({ rankLabel }) => rankLabel).join(' / ') ||
    '该勋章已通过平台审核点亮。',
  color: '#38bdf8',
  iconUrl: badge.iconUrl,
});

/**
 * Given out by position, not by badge: the second badge shown brings the second colour, whichever
 * badge it is.
 */
const badgeColors = ['#38bdf8', '#22c55e', '#f59e0b', '#ec4899'];

/** Dark enough for text on any cover. */
const BACKDROP = '#2a2642e6';

/** A gradient of the badge colours. */
function washOf(colors: readonly string[]): string {
  // The two appended digits are the alpha, so the colours must be six-digit hex. A gradient needs
  // two stops, so a single #38bdf8 becomes `#38bdf87a,#0006`. The list must not be empty.
  const stops = colors.length > 1 ? colors.map((color) => `${color}57`) : [`${colors[0]}7a`, '#0006'];
  // CSS allows a plain colour only in the last background layer, so BACKDROP has to follow the
  // gradient.
  return `linear-gradient(90deg, ${stops.join()}), ${BACKDROP}`;
}

/** The selected badges of a provider, at the bottom of the cover. Without badges, only the platform's assurance. */
export function BadgeStrip({ detail }: { detail: PublicProviderDetail }) {
  const badges = selectDisplayBadges(detail.badges);
  const isVerified = detail.shop?.coverAvatarVerified;
  // The photo's colour leads, as its medal does. A verified photo with two badges gives #a855f7,
  // #38bdf8, #22c55e; badges after the fourth add no colour.
  const colors = [...(isVerified ? [photoBadge.color] : []), ...badgeColors.slice(0, badges.length)];
  if (!colors.length) {
    return (
      <div className="flex min-h-98 items-end">
        <div className="max-w-full rounded-full px-12 py-6" style={{ background: BACKDROP }}>
          <Assurance />
        </div>
      </div>
    );
  }
  return (
    <div
      className="flex min-h-98 flex-col justify-center gap-8 rounded-[18px] border border-white/16 px-14 py-13"
      style={{ background: washOf(colors) }}
    >
      <div className="no-scrollbar -mx-14 flex min-h-46 gap-12 overflow-x-auto px-14">
        {isVerified && (
          <Medal badge={photoBadge}>
            <span className="flex size-full items-center justify-center rounded-full border-2 border-white/45 bg-linear-to-br from-[#a855f7] to-[#ec4899] text-white">
              <VerifiedPersonIcon className="size-24" />
            </span>
          </Medal>
        )}
        {badges.map((badge) => (
          <Medal key={badge.badgeCode} badge={explain(badge)}>
            <NetworkImageView
              url={badge.iconUrl}
              namespace="public_provider_badge"
              fit="contain"
              className="size-full"
              placeholder={<BadgeIcon className="size-full p-6 text-white/80" />}
            />
          </Medal>
        ))}
      </div>
      <Assurance />
    </div>
  );
}

const Assurance = () => (
  <p className="flex items-center gap-6 text-11 text-[#f5c044]">
    <ShieldIcon className="size-13 shrink-0" />
    <span className="truncate">平台严选 · 官方考核认证 · 订单全程保障</span>
  </p>
);

const Medal = ({ badge, children }: { badge: ExplainedBadge; children: ReactNode }) => (
  <Tappable label={badge.name} onTap={() => showBadgeSheet(badge)} className="size-46 shrink-0">
    {children}
  </Tappable>
);

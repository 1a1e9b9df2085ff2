import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { AnimatedOverlay, GlowOrb } from '@/ui_kit/motion/lights';
import HighIcon from '~icons/ic/round-diamond';
import LevelIcon from '~icons/ic/round-workspace-premium';
import { type VipLevelEntry, vipLevelName } from '../member_records';
import { levelPalette } from './level_palette';

const rings = Array.from({ length: 9 }, (_, index) => 40 + index * 34);

/** Decorative rings in the upper right corner. */
const Pattern = () => (
  <svg
    aria-hidden="true"
    className="absolute inset-0 size-full"
    fill="none"
    stroke="#fff"
    strokeOpacity={0.13}
  >
    {rings.map((radius) => (
      <circle key={radius} cx="82%" cy="24%" r={radius} />
    ))}
  </svg>
);

interface VipLevelCardProps {
  level: VipLevelEntry;
  /** The user's current level, 0 without a membership. */
  activeLevel: number;
  isSelected: boolean;
  nickname: string;
  expireDay: string | undefined;
}

export function VipLevelCard({ level, activeLevel, isSelected, nickname, expireDay }: VipLevelCardProps) {
  const { vipLevel, iconUrl } = level;
  const isReached = activeLevel >= vipLevel;
  const Glyph = vipLevel < 6 ? LevelIcon : HighIcon;
  return (
    <article
      style={levelPalette(vipLevel)}
      className="relative h-198 rounded-22 bg-linear-to-br from-(--start) to-(--end) text-(--ink) shadow-[0_18px_38px_color-mix(in_srgb,var(--highlight)_42%,transparent)] inset-ring inset-ring-white/18 [text-shadow:0_1px_5px_color-mix(in_srgb,var(--deep)_70%,transparent)]"
    >
      <div className="absolute inset-0 overflow-hidden rounded-22">
        <div className="absolute inset-0 bg-[radial-gradient(circle_at_0_100%,color-mix(in_srgb,var(--deep)_72%,transparent),transparent_64%)]" />
        <Pattern />
        <Glyph aria-hidden="true" className="absolute -top-14 -right-10 size-110 opacity-18" />
        {isSelected && (
          <>
            <GlowOrb color="var(--highlight)" diameter={420} opacity={0.42} className="-top-240 -right-160" />
            <AnimatedOverlay period={4200} />
          </>
        )}
      </div>
      <div className="relative flex h-full flex-col items-start pt-16 pr-18 pb-15 pl-20">
        <p className="text-11 font-bold tracking-[3px] opacity-68">KELVARO</p>
        <h2 className="mt-4 flex max-w-full items-center gap-9 text-[clamp(1.25rem,8vw,1.875rem)] leading-[1.2] font-black">
          <span className="line-clamp-2 min-w-0">{vipLevelName(level)}</span>
          {iconUrl && (
            <NetworkImageView url={iconUrl} namespace="member_vip_icons" fit="contain" className="size-34" />
          )}
        </h2>
        <div className="mt-auto flex w-full items-end justify-between gap-12">
          <div className="min-w-0">
            <p className="line-clamp-2 text-12 font-bold">{nickname}</p>
            <p className="mt-2 text-10 opacity-80">{isReached ? `有效期至 ${expireDay}` : '尚未开通'}</p>
            {isReached && <p className="mt-2 text-10 font-extrabold">已开通</p>}
          </div>
          {activeLevel === vipLevel && (
            <span className="shrink-0 rounded-full bg-white/19 px-10 py-4 text-10 font-extrabold">当前</span>
          )}
        </div>
      </div>
    </article>
  );
}

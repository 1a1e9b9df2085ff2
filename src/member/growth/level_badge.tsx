import type { CSSProperties } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import LegendIcon from '~icons/ic/round-emoji-events';
import SeedIcon from '~icons/ic/round-grass';
import VeteranIcon from '~icons/ic/round-military-tech';
import RisingIcon from '~icons/ic/round-rocket-launch';
import GrowingIcon from '~icons/ic/round-spa';

interface GrowthLevelTier {
  name: 'seed' | 'growing' | 'rising' | 'veteran' | 'legend';
  /** Used wherever a level is shown. */
  color: string;
  icon: Icon;
}

const tiers: (GrowthLevelTier & { upTo: number })[] = [
  { name: 'seed', upTo: 20, color: '#22c55e', icon: SeedIcon },
  { name: 'growing', upTo: 40, color: '#14b8a6', icon: GrowingIcon },
  { name: 'rising', upTo: 60, color: 'var(--color-accent)', icon: RisingIcon },
  { name: 'veteran', upTo: 80, color: '#f97316', icon: VeteranIcon },
  { name: 'legend', upTo: Number.POSITIVE_INFINITY, color: '#fbbf24', icon: LegendIcon },
];

export const tierOfLevel = (level: number): GrowthLevelTier => tiers.find(({ upTo }) => level <= upTo)!;

interface LevelBadgeProps {
  level: number;
  /** From `memberConfig.titleForLevel(level)`. */
  title?: string;
  /** A smaller badge, for use next to an account number. */
  compact?: boolean;
}

/** The growth level next to a name. */
export function LevelBadge({ level, title, compact = false }: LevelBadgeProps) {
  const { name, color, icon: TierIcon } = tierOfLevel(level);
  if (compact) {
    return (
      <span
        data-testid="kelvaro-level-badge"
        className="truncate rounded-6 bg-[color-mix(in_srgb,var(--tone)_16%,var(--color-surface))] px-6 py-3 text-10 leading-[1.2] font-bold text-tone [text-shadow:none]"
        style={{ '--tone': color } as CSSProperties}
      >
        Lv.{level} {title}
      </span>
    );
  }
  return (
    <span
      data-testid="kelvaro-level-badge"
      className={`inline-flex max-w-full items-center rounded-full border border-(--tone)/34 bg-(--tone)/10 py-5 ps-8 pe-10 text-12 leading-none text-tone dark:bg-(--tone)/16 ${
        name === 'legend'
          ? 'shadow-[0_0_10px_0.5px_color-mix(in_srgb,var(--tone)_18%,transparent)] dark:shadow-[0_0_10px_0.5px_color-mix(in_srgb,var(--tone)_26%,transparent)]'
          : ''
      }`}
      style={{ '--tone': color } as CSSProperties}
    >
      <TierIcon className="size-13 shrink-0 text-(--tone)" />
      <span className="ms-5 shrink-0 font-extrabold tabular-nums">Lv.{level}</span>
      {title && (
        <>
          <span className="mx-5 opacity-50">·</span>
          <span className="truncate font-semibold">{title}</span>
        </>
      )}
    </span>
  );
}

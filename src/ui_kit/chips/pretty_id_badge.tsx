import type { CSSProperties } from 'react';
import { normalizePremiumLevel, type PremiumLevel } from './premium_levels';
import { ShowcaseFrame } from './showcase_frame';
import './chips.css';

/** `shine` is the strength of the light band, `band` its share of the badge's width. */
const looks: Record<PremiumLevel, { ink: string; fill: string; edge: string; shine: string; band: number }> =
  {
    S: {
      ink: 'text-tone [--tone:#fbbf24]',
      fill: 'bg-[#fbbf24]/16 dark:bg-[#fbbf24]/20',
      edge: 'inset-ring inset-ring-[#fbbf24]/42 dark:inset-ring-[#fbbf24]/55',
      shine: '[--shine:70%] dark:[--shine:52%]',
      band: 0.085,
    },
    A: {
      ink: 'text-tone [--tone:#ef4444]',
      fill: 'bg-[#ef4444]/13 dark:bg-[#ef4444]/18',
      edge: 'inset-ring inset-ring-[#ef4444]/42 dark:inset-ring-[#ef4444]/55',
      shine: '[--shine:58%] dark:[--shine:42%]',
      band: 0.075,
    },
    B: {
      ink: 'text-tone [--tone:#a78bfa]',
      fill: 'bg-[#a78bfa]/12 dark:bg-[#a78bfa]/18',
      edge: 'inset-ring inset-ring-[#a78bfa]/42 dark:inset-ring-[#a78bfa]/55',
      shine: '[--shine:46%] dark:[--shine:32%]',
      band: 0.06,
    },
  };

const neutralFill = 'bg-black/4 dark:bg-white/8';

/** A slanted band of light that repeatedly crosses the badge. */
const ShineSweep = ({ level, length }: { level: PremiumLevel; length: number }) => (
  <span
    aria-hidden
    className={`shine-sweep pointer-events-none absolute inset-0 items-center justify-center ${looks[level].shine}`}
    style={{ '--band': looks[level].band } as CSSProperties}
  >
    <span
      className="shrink-0 rotate-[-0.52rad] bg-[linear-gradient(90deg,transparent,rgb(255_255_255/calc(var(--shine)*0.35))_24%,rgb(255_255_255/var(--shine))_50%,rgb(255_255_255/calc(var(--shine)*0.35))_76%,transparent)]"
      style={{ width: `${looks[level].band * 100}%`, height: length }}
    />
  </span>
);

interface PrettyIdBadgeProps {
  prettyId: string;
  /** Whether the number was bought as a premium number. */
  isPretty: boolean;
  level?: string;
  size?: 'small' | 'middle' | 'large';
  /** `compact` in rows and under names, `hero` for large displays, `showcase` in the shop. */
  effect?: 'compact' | 'hero' | 'showcase';
  /** For ordinary numbers on a coloured background. */
  textColor?: string;
  shine?: boolean;
}

/** An account number. */
export function PrettyIdBadge({ effect = 'compact', ...props }: PrettyIdBadgeProps) {
  if (effect === 'compact') return <CompactBadge {...props} />;
  const badge = <FullBadge {...props} />;
  if (effect === 'hero' || !props.isPretty) return badge;
  return (
    <ShowcaseFrame level={props.level ?? ''} animate={props.shine ?? false}>
      {badge}
    </ShowcaseFrame>
  );
}

type BadgeProps = Omit<PrettyIdBadgeProps, 'effect'>;

const fullSizes = { small: 'text-16', middle: 'text-[1.125rem]', large: 'text-[1.25rem]' };

function FullBadge({ prettyId, isPretty, level, size = 'small', textColor, shine }: BadgeProps) {
  const premium = normalizePremiumLevel(level);
  const { ink, fill, edge } = looks[premium];
  return (
    <span
      className={`relative inline-flex max-w-full justify-center overflow-hidden rounded-10 px-12 py-6 leading-[1.1] font-black tracking-[0.6px] tabular-nums ${fullSizes[size]} ${
        isPretty ? `${ink} ${fill} ${edge}` : neutralFill
      }`}
      style={isPretty ? undefined : { color: textColor }}
    >
      <span className="truncate">{prettyId.trim() || '--'}</span>
      {isPretty && shine && <ShineSweep level={premium} length={48} />}
    </span>
  );
}

/** The text size of "ID". All other sizes in the badge are relative to it. */
const compactSizes = { small: 'text-10', middle: 'text-[0.78125rem]', large: 'text-15' };

function CompactBadge({ prettyId, isPretty, level, size = 'small', textColor, shine }: BadgeProps) {
  const premium = normalizePremiumLevel(level);
  const { ink, fill, edge } = looks[premium];
  return (
    <span
      className={`relative inline-flex max-w-full items-center overflow-hidden rounded-[0.6em] px-[0.6em] py-[0.3em] leading-[1.1] ${compactSizes[size]} ${neutralFill} ${
        isPretty ? `${ink} ${edge}` : ''
      }`}
      style={isPretty ? undefined : { color: textColor }}
    >
      <span className="font-bold">ID</span>
      <span className="mx-[0.6em] h-[0.9em] w-1 shrink-0 bg-black/18 dark:bg-white/18" />
      <span className="truncate text-[1.1em] font-semibold tabular-nums">{prettyId.trim() || '--'}</span>
      {isPretty && (
        <span
          className={`ms-5 shrink-0 rounded-4 border border-current/55 px-[0.25em] py-[0.15em] text-[0.9em] leading-none font-bold ${fill}`}
        >
          靓
        </span>
      )}
      {isPretty && shine && <ShineSweep level={premium} length={36} />}
    </span>
  );
}

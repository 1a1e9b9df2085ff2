import type { CSSProperties } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import LitIcon from '~icons/ic/round-check';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PendingIcon from '~icons/ic/round-schedule';
import { centreCard } from '../../centre/centre_card';
import { type Badge, isHeld } from '../badge_records';
import { BadgeIcon, badgeColor } from './badge_icon';

interface BadgeWallProps {
  /** Undefined until loaded. */
  badges: readonly Badge[] | undefined;
  badgesFailed: boolean;
  onRetry: () => void;
  onOpenAll: () => void;
  onOpenBadge: (badge: Badge) => void;
}

/** A row with the badges that a provider can get, earned ones first. */
export function BadgeWall({ badges, badgesFailed, onRetry, onOpenAll, onOpenBadge }: BadgeWallProps) {
  const shown = badges?.filter((badge) => isHeld(badge) || !badge.ineligibleReason).sort(compareWallBadges);
  return (
    <section className={`px-16 py-14 ${centreCard}`}>
      <header className="flex items-baseline gap-8">
        <h2 className="shrink-0 text-15 font-black">徽章墙</h2>
        {!!shown?.length && (
          <span className="min-w-0 truncate text-11 font-bold text-tertiary tabular-nums">
            已点亮 {shown.filter(isHeld).length}/{shown.length}
          </span>
        )}
        <Tappable
          label="全部勋章"
          onTap={onOpenAll}
          className="tap ml-auto flex shrink-0 items-center self-center text-12 font-bold text-accent"
        >
          全部
          <ChevronIcon className="size-16" />
        </Tappable>
      </header>
      <div className="mt-12">
        {shown ? (
          <BadgeStrip badges={shown} onOpen={onOpenBadge} />
        ) : badgesFailed ? (
          <Tappable onTap={onRetry} className="tap text-left text-12 text-secondary">
            徽章暂时加载不出来，点这里重试
          </Tappable>
        ) : (
          <div role="status" aria-label="加载中" className="flex min-h-82 gap-12 overflow-hidden">
            {[0, 1, 2, 3, 4].map((place) => (
              <span key={place} className="size-52 shrink-0 rounded-full bg-page-background" />
            ))}
          </div>
        )}
      </div>
    </section>
  );
}

const compareWallBadges = (a: Badge, b: Badge) => Number(isHeld(b)) - Number(isHeld(a)) || a.sort - b.sort;

function BadgeStrip({ badges, onOpen }: { badges: readonly Badge[]; onOpen: (badge: Badge) => void }) {
  if (!badges.length) return <p className="text-12 text-secondary">暂无可点亮的徽章</p>;
  return (
    // The padding keeps the glow of the tiles from being clipped.
    <div className="no-scrollbar -mx-16 -my-12 flex min-h-106 gap-10 overflow-x-auto px-16 py-12">
      {badges.map((badge) => (
        <BadgeTile key={badge.id} badge={badge} onTap={() => onOpen(badge)} />
      ))}
    </div>
  );
}

const litCircle =
  'border-[1.6px] border-current/70 bg-linear-to-br from-current/32 to-current/12 shadow-[0_4px_12px_color-mix(in_srgb,currentColor_30%,transparent)]';

function BadgeTile({ badge, onTap }: { badge: Badge; onTap: () => void }) {
  const isLit = isHeld(badge);
  const color: CSSProperties = { color: badgeColor(badge.themeColor) };
  return (
    <Tappable onTap={onTap} className="flex w-[max(58px,2.75rem)] shrink-0 flex-col items-center">
      <span
        style={color}
        className={`relative flex size-54 items-center justify-center rounded-full ${
          isLit ? litCircle : 'border-[1.2px] border-border bg-page-background'
        }`}
      >
        <BadgeIcon badge={badge} size={40} dimmed={!isLit} />
        <StatusDot badge={badge} />
      </span>
      <span
        className={`mt-6 max-w-full truncate text-10 font-bold ${isLit ? 'text-primary' : 'text-tertiary'}`}
      >
        {badge.shortName || badge.badgeName}
      </span>
    </Tappable>
  );
}

function StatusDot({ badge }: { badge: Badge }) {
  const isLit = isHeld(badge);
  if (!isLit && !badge.pendingApplicationId) return null;
  const Drawing = isLit ? LitIcon : PendingIcon;
  return (
    <span
      role="img"
      aria-label={isLit ? '已点亮' : '审核中'}
      className={`absolute -right-1 -bottom-1 flex size-17 items-center justify-center rounded-full border-2 border-surface text-white ${
        isLit ? 'bg-success' : 'bg-warning'
      }`}
    >
      <Drawing className="size-10" />
    </span>
  );
}

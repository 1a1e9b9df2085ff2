import { type Badge, canApply, isHeld, isWorn } from '../badge_records';

/** The label and colour of the user's badge state. */
function stateOf(badge: Badge): { label: string; color: string } {
  if (isWorn(badge)) return { label: '已佩戴', color: 'text-accent' };
  if (isHeld(badge)) return { label: '已获得', color: 'text-tone tone-success' };
  if (badge.pendingApplicationId) return { label: '审核中', color: 'text-tone tone-warning' };
  if (canApply(badge)) return { label: '可申请', color: 'text-accent' };
  const { acquisitionMode } = badge;
  const label = { auto: '自动点亮', manual: '平台授予' }[acquisitionMode as string] ?? '暂不可得';
  return { label, color: 'text-tertiary' };
}

export function BadgeStateChip({ badge }: { badge: Badge }) {
  const { label, color } = stateOf(badge);
  return (
    <span className={`shrink-0 rounded-full bg-current/12 px-9 py-4 text-10 font-bold ${color}`}>
      {label}
    </span>
  );
}

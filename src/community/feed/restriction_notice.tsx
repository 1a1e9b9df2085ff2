import { formatDateTime } from '@/core/values/times';
import WarningIcon from '~icons/ic/round-warning-amber';
import type { CommunityRestriction } from '../records';

/** The restrictions with their reasons and ends. */
export function restrictionLines(restrictions: readonly CommunityRestriction[]): string[] {
  const labels = restrictions.map(({ label }) => label).filter(Boolean);
  const reason = restrictions.find((restriction) => restriction.reason)?.reason;
  const ends = restrictions.map(({ expireTime }) => expireTime?.getTime() ?? Number.POSITIVE_INFINITY);
  const end = Math.max(...ends);
  return [
    `受限操作：${labels.join('、') || '社区互动'}`,
    ...(reason ? [`限制理由：${reason}`] : []),
    Number.isFinite(end) ? `解除时间：${formatDateTime(new Date(end))}` : '限制期限：永久',
    '账号其他功能不受影响',
  ];
}

interface RestrictionNoticeProps {
  title?: string;
  lines: readonly string[];
  className?: string;
}

/** Lists what the user may not do in the community. */
export const RestrictionNotice = ({
  title = '社区功能受限',
  lines,
  className = '',
}: RestrictionNoticeProps) => (
  <section
    aria-label={title}
    className={`flex gap-8 rounded-12 border border-warning/35 bg-warning/12 px-12 py-10 ${className}`}
  >
    <WarningIcon className="size-17 shrink-0 text-warning" />
    <div className="min-w-0 text-[0.71875rem] leading-[1.4] text-secondary">
      <h2 className="text-[0.78125rem] font-extrabold text-tone tone-warning">{title}</h2>
      {lines.map((line) => (
        <p key={line}>{line}</p>
      ))}
    </div>
  </section>
);

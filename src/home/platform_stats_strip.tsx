import type { PlatformStats } from './platform_stats';

const figureLabels: Record<keyof PlatformStats, string> = {
  certifiedCount: '认证大神',
  averageRating: '当前评分',
  completedCount: '当前成交',
  completionRate: '完单率',
};

export const PlatformStatsStrip = ({ figures }: { figures: PlatformStats }) => (
  <dl className="flex">
    {(Object.keys(figureLabels) as (keyof PlatformStats)[]).map((figure) => (
      <div key={figure} className="flex min-w-0 flex-1 flex-col-reverse items-center gap-2">
        <dt className="text-10 text-secondary">{figureLabels[figure]}</dt>
        <dd className="max-w-full truncate text-15 font-black text-brand-gradient">{figures[figure]}</dd>
      </div>
    ))}
  </dl>
);

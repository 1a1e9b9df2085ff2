import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import type { GrowthProgress } from '../growth_progress';
import { tierOfLevel } from '../level_badge';

/** The progress from the current level to the next, from 0 to 1. */
export function levelShare({ maxLevelReached, ...growth }: GrowthProgress): number {
  if (maxLevelReached) return 1;
  const done = Math.max(growth.growthValue - growth.currentLevelGrowth, 0);
  return Math.min(done / Math.max(growth.nextLevelGrowth - growth.currentLevelGrowth, 1), 1);
}

/** The next level and the missing points. */
export function nextLevelTexts(progress: GrowthProgress): [next: string, remaining: string] {
  const { maxLevelReached, maxLevel, userLevel, nextLevelTitle, nextLevelGrowth, growthValue } = progress;
  if (maxLevelReached) {
    return [`已达到 Lv.${maxLevel} 最高等级`, progress.activityEligible ? '已解锁活动资格' : '成长值已封顶'];
  }
  const remaining = Math.max(nextLevelGrowth - growthValue, 0);
  return [`距 Lv.${userLevel + 1} ${nextLevelTitle}`, `还差 ${remaining}`];
}

/** Shown on the page's dark header. */
export function LevelCard({ progress, nickname }: { progress: GrowthProgress; nickname: string }) {
  const { userLevel, levelTitle } = progress;
  const { color, icon: TierIcon } = tierOfLevel(userLevel);
  const share = levelShare(progress);
  const [next, remaining] = nextLevelTexts(progress);
  return (
    <section className="mx-auto flex w-280 max-w-full flex-col items-center pt-46 pb-32 text-white">
      <p className="text-10 font-bold tracking-[2.4px] text-white/68">ACCOUNT LEVEL</p>
      <ProgressRing progress={share} size={128} strokeWidth={8} sweeps className="mt-14 text-[#a78bfa]">
        <span className="flex flex-col items-center text-white">
          <span className="text-11 font-semibold text-white/68">Lv.</span>
          <span className="text-[2.5rem] leading-none font-black tabular-nums">{userLevel}</span>
        </span>
      </ProgressRing>
      <h2 className="mt-12 flex items-center gap-6 text-[1.3125rem] leading-[1.3] font-extrabold">
        <TierIcon className="size-20 shrink-0" style={{ color }} />
        {levelTitle}
      </h2>
      <p className="mt-4 line-clamp-2 text-center text-12 font-semibold text-[#c4b5fd]">{nickname}</p>
      <p className="mt-16 flex w-full justify-between gap-12 text-11 font-bold text-[#7dd3fc]">
        <span>{next}</span>
        <span className="shrink-0 tabular-nums">{remaining}</span>
      </p>
      <div className="mt-8 h-6 w-full overflow-hidden rounded-full bg-black/25">
        <div
          className="h-full rounded-full bg-linear-to-r from-[#38bdf8] via-[#a78bfa] to-[#f0abfc]"
          style={{ width: `${share * 100}%` }}
        />
      </div>
    </section>
  );
}

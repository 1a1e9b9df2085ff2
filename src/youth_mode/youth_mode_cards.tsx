import { LottieAnimation } from '@/ui_kit/motion/lottie_animation';
import YouthIcon from '~icons/ic/round-escalator-warning';
import { type YouthModeStatus, youthModeRuleLines } from './youth_mode_status';

function describe({ enabled, forced, usedSeconds, dailyMinutes }: YouthModeStatus) {
  if (forced) return '根据实名信息你未满 18 周岁，青少年模式已自动开启，满 18 周岁当天自动解除';
  if (!enabled) return '为呵护未成年人健康成长，开启后将限制使用时长与功能范围';
  return `今日已使用 ${Math.floor(usedSeconds / 60)} 分钟，可用 ${dailyMinutes} 分钟`;
}

/** Shows whether youth mode is on, with today's remaining time. */
export const YouthModeStatusCard = ({ status }: { status: YouthModeStatus }) => (
  <section className="flex items-center gap-12 rounded-16 border bg-surface p-14">
    <span
      className={`flex size-44 shrink-0 items-center justify-center rounded-full ${
        status.enabled ? 'bg-brand-gradient text-white' : 'bg-accent-tint text-accent'
      }`}
    >
      <YouthIcon className="size-24" />
    </span>
    <div className="min-w-0">
      <h2 className="text-15 font-extrabold">{status.enabled ? '青少年模式已开启' : '青少年模式未开启'}</h2>
      <p className="mt-2 text-12 text-secondary">{describe(status)}</p>
    </div>
  </section>
);

interface YouthModeRulesCardProps {
  status: YouthModeStatus;
  heading?: string;
}

export const YouthModeRulesCard = ({ status, heading }: YouthModeRulesCardProps) => (
  <section className="rounded-16 border bg-surface p-14">
    {heading && <h2 className="mb-8 text-15 font-extrabold text-accent">{heading}</h2>}
    <ul className="flex flex-col gap-8">
      {youthModeRuleLines(status).map((rule) => (
        <li key={rule} className="flex gap-8 text-13 text-secondary">
          <span className="mt-[0.45lh] size-5 shrink-0 rounded-full bg-accent" />
          {rule}
        </li>
      ))}
    </ul>
  </section>
);

/** The youth mode mascot, with an icon as placeholder. */
export const YouthModeMascot = ({ size }: { size: number }) => (
  <div className="relative shrink-0" style={{ width: size, height: size }}>
    <LottieAnimation src="/assets/lottie/cute_tiger.json" className="peer size-full" />
    <YouthIcon className="absolute inset-[30%] hidden size-2/5 text-accent peer-empty:block" />
  </div>
);

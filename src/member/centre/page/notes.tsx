import { Tappable } from '@/ui_kit/basics/tappable';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import SparkIcon from '~icons/ic/round-auto-awesome';
import ChevronIcon from '~icons/ic/round-chevron-right';
import ClockIcon from '~icons/ic/round-schedule';
import { firstPriceNumberText, formatPlanDuration, type MemberPlan } from '../member_records';
import type { ProviderEntitlement } from '../provider_entitlement';

interface ProviderQuotaCardProps {
  entitlement: ProviderEntitlement | undefined;
  isLoading: boolean;
}

/** The number of games and services that a provider may offer with their membership. */
export function ProviderQuotaCard({ entitlement, isLoading }: ProviderQuotaCardProps) {
  if (!entitlement && isLoading) return <SkeletonBlock className="h-84 rounded-[18px]" />;
  return (
    <section className="rounded-[18px] border border-white/10 bg-white/7 p-16 text-13 text-white/76">
      {entitlement ? <Quota {...entitlement} /> : <p>大神服务权益暂时无法获取，请稍后重试</p>}
    </section>
  );
}

const Quota = ({ provider, memberRequired, vipActive, grace, ...quota }: ProviderEntitlement) => (
  <>
    <h2 className="text-15 font-extrabold text-white">{quota.levelName} · 大神服务额度</h2>
    <p className="mt-4">
      最多 {quota.maxGames} 个游戏 · 每个游戏最多 {quota.maxServicesPerGame} 个服务
    </p>
    {provider && (
      <p className="mt-2 text-12 text-white/60">
        当前已使用 {quota.usedGames} 个游戏、{quota.usedDirections} 个服务方向
      </p>
    )}
    {memberRequired && provider && !vipActive && (
      <p className="mt-6 text-12 font-bold text-warning">
        开通权益后才能接单，未开通期间主页不在大神列表展示。
      </p>
    )}
    {grace && (
      <p className="mt-6 text-12 font-bold text-warning">当前方向已超额，请在宽限期内续费或选择保留方向。</p>
    )}
  </>
);

interface FirstMonthCardProps {
  plan: MemberPlan;
  isBusy: boolean;
  onTap: () => void;
}

/** The offer to pay for the first month with beans. Only on iPhones. */
export const FirstMonthCard = ({ plan, isBusy, onTap }: FirstMonthCardProps) => (
  <section className="flex items-center gap-10 rounded-[18px] border border-(--highlight)/28 bg-(--highlight)/8 py-14 pr-12 pl-16">
    <div className="min-w-0 grow">
      <h2 className="text-15 font-black">新大神首月体验</h2>
      <p className="mt-3 text-13 font-extrabold text-(--highlight)">
        {firstPriceNumberText(plan)} 金豆开通 {formatPlanDuration(plan)}权益
      </p>
      <p className="mt-2 text-11 text-white/60">到期后按正常价格续费</p>
    </div>
    <Tappable
      disabled={isBusy}
      onTap={onTap}
      press="shrink"
      className={`tap shrink-0 rounded-full px-16 py-10 text-13 font-black ${
        isBusy
          ? 'bg-white/12'
          : 'bg-linear-to-r from-(--start) to-(--end) [text-shadow:0_1px_4px_var(--deep)]'
      }`}
    >
      {isBusy ? '处理中' : '金豆开通'}
    </Tappable>
  </section>
);

export const TrialExpiryNotice = ({ time }: { time: Date }) => (
  <p className="flex items-center gap-8 rounded-14 border border-(--highlight)/22 bg-(--highlight)/8 px-14 py-11 text-12 leading-[1.4] font-bold text-white/82">
    <ClockIcon className="size-16 shrink-0 text-(--highlight)" />
    首月体验将于 {time.getMonth() + 1} 月 {time.getDate()} 日到期，建议到期前 3 天内订阅
  </p>
);

export const DecorationEntryRow = ({ onTap }: { onTap: () => void }) => (
  <Tappable
    onTap={onTap}
    className="flex min-h-44 w-full items-center gap-10 rounded-16 border border-white/10 bg-white/6 p-13 text-start text-12 font-bold"
  >
    <SparkIcon className="size-18 shrink-0 text-[#fde68a]" />
    <span className="grow">查看权益专属装扮</span>
    <ChevronIcon className="size-18 text-white/42 rtl:-scale-x-100" />
  </Tappable>
);

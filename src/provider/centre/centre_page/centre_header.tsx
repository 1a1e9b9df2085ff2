import type { CSSProperties } from 'react';
import { serviceTypeAccentColor, serviceTypeOf, serviceTypeShortLabel } from '@/games/service_types';
import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import StepIcon from '~icons/ic/round-auto-awesome';
import ChevronIcon from '~icons/ic/round-chevron-right';
import CoachingIcon from '~icons/ic/round-school';
import GameIcon from '~icons/ic/round-sports-esports';
import { ProviderCoverView } from '../../public/provider_cover';
import type { ProviderOperationsProfile, ServiceAuthorization } from '../provider_record';
import { centreAccess, homeCompleteness, nextSetupTask, type SetupTask } from '../provider_rules';

interface CentreHeaderProps {
  data: ProviderOperationsProfile;
  /** Opens the editor for the next missing part. Undefined if the centre is read-only. */
  onTask?: (task: SetupTask) => void;
}

/** The public profile of the provider, and how complete the home page is. */
export function CentreHeader({ data, onTask }: CentreHeaderProps) {
  const { profile, shop } = data;
  const task = nextSetupTask(data);
  const openTask = task && onTask && (() => onTask(task));
  return (
    <section className="relative isolate overflow-hidden rounded-[24px] bg-linear-135 from-brand to-companion p-16 text-white shadow-[0_10px_24px] shadow-brand/20 dark:shadow-none">
      <div className="absolute inset-0 -z-1">
        {/* Blurred, so that text over a face stays readable. */}
        <ProviderCoverView cover={shop} className="size-full scale-110 blur-[8px]" />
        <div className="absolute inset-0 bg-linear-to-b from-black/50 to-black/70" />
      </div>
      <GameIcon className="absolute -end-14 -bottom-22 -z-1 size-120 -rotate-12 text-white/10" />
      <div className="flex items-start gap-12 [text-shadow:0_1px_6px_#00000066]">
        <div className="min-w-0 grow">
          <div className="flex flex-wrap gap-6">
            <StatusPill data={data} />
            {profile?.providerNo && (
              <span className="line-clamp-2 min-w-0 rounded-[11px] bg-white/20 px-10 py-3 text-11 font-bold tabular-nums">
                No.{profile.providerNo}
              </span>
            )}
          </div>
          <h2 className="mt-12 line-clamp-2 text-22 font-black wrap-anywhere">
            {profile?.displayName || shop?.shopName || 'Tavrel大神'}
          </h2>
          <p className="mt-4 line-clamp-2 text-12 text-white/88 wrap-anywhere">
            {shop?.announcement || '还没写公告，去主页装修里写一句招呼吧'}
          </p>
        </div>
        <Tappable
          label={`主页完整度 ${homeCompleteness(data)}%`}
          onTap={openTask}
          className="flex shrink-0 flex-col items-center gap-6 text-[0.65625rem] text-white/88"
        >
          <ProgressRing
            progress={homeCompleteness(data) / 100}
            size={58}
            strokeWidth={5}
            className="text-white"
          >
            <span className="text-[14px] font-extrabold tabular-nums">{homeCompleteness(data)}%</span>
          </ProgressRing>
          主页完整度
        </Tappable>
      </div>
      <Directions authorizations={data.authorizations} />
      {task && (
        <Tappable
          onTap={openTask}
          className="mt-14 flex min-h-38 w-full items-center gap-10 rounded-12 bg-white/20 px-12 py-8 text-start text-12 font-bold [text-shadow:0_1px_6px_#00000066]"
        >
          <StepIcon className="size-16 shrink-0" />
          <span className="line-clamp-2 min-w-0 grow">{nextStepText(task)}</span>
          {openTask && <ChevronIcon className="size-18 shrink-0" />}
        </Tappable>
      )}
    </section>
  );
}

const nextStepText = ({ key, title }: SetupTask) =>
  `下一步：${key === 'publish' ? '发布大神主页，发布后才会出现在大神列表' : title}`;

/** The visibility of the provider for buyers. */
export function centreStatus(data: ProviderOperationsProfile): [text: string, color: string] {
  const { disabled, contractExpired } = centreAccess(data);
  const { orderFull, acceptStatus } = data.profile ?? {};
  if (disabled) return ['已停用', 'var(--color-danger)'];
  if (contractExpired) return ['合同到期', 'var(--color-warning)'];
  if (orderFull) return ['已接满', 'var(--color-warning)'];
  if (acceptStatus === 'instant') return ['秒接单', 'var(--color-success)'];
  if (acceptStatus === 'busy') return ['忙碌中', 'var(--color-warning)'];
  return ['可预约', 'var(--color-confirm)'];
}

function StatusPill({ data }: { data: ProviderOperationsProfile }) {
  const [text, color] = centreStatus(data);
  return (
    <span className="flex items-center gap-6 rounded-full bg-white/20 px-10 py-3 text-11 font-bold">
      <span className="size-7 rounded-full" style={{ background: color }} />
      {text}
    </span>
  );
}

const Directions = ({ authorizations }: { authorizations: readonly ServiceAuthorization[] }) => {
  const shown = authorizations.filter(({ status }) => status === 'ACTIVE' || status === 'PENDING');
  if (!shown.length) return <p className="mt-14 text-12 text-white/88">暂未开通服务方向</p>;
  return (
    <ul className="mt-14 flex flex-wrap gap-6">
      {shown.map((authorization) => (
        <DirectionChip key={authorization.id} {...authorization} />
      ))}
    </ul>
  );
};

function DirectionChip({ gameId, gameName, gameIconUrl, serviceType, status }: ServiceAuthorization) {
  const Drawing = serviceTypeOf(serviceType) === 'COMPANION' ? GameIcon : CoachingIcon;
  return (
    <li className="flex max-w-full items-center gap-6 rounded-full bg-black/45 py-4 ps-5 pe-6 text-12 font-bold">
      <NetworkImageView
        url={gameIconUrl}
        namespace="game_category_icons"
        cacheKey={`game:${gameId}`}
        placeholder={<Drawing className="size-full p-2" />}
        className="size-20 rounded-6"
      />
      <span className="min-w-0 truncate">{gameName || '游戏'}</span>
      <span
        className="shrink-0 rounded-full bg-(--service) px-6 py-1 text-10 font-extrabold"
        style={{ '--service': serviceTypeAccentColor(serviceType) } as CSSProperties}
      >
        {serviceTypeShortLabel(serviceType, '练')}
        {status === 'PENDING' && ' · 审核中'}
      </span>
    </li>
  );
}

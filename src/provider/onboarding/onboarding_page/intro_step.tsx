import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { StackedGameIcons } from '@/ui_kit/media/stacked_game_icons';
import type { Icon } from '@/ui_kit/theme/icon';
import LaterIcon from '~icons/ic/outline-lock';
import PageIcon from '~icons/ic/round-badge';
import DoneIcon from '~icons/ic/round-check';
import BlockedIcon from '~icons/ic/round-close';
import FlagIcon from '~icons/ic/round-flag';
import QuestIcon from '~icons/ic/round-military-tech';
import TodoIcon from '~icons/ic/round-priority-high';
import RewardIcon from '~icons/ic/round-redeem';
import RouteIcon from '~icons/ic/round-route';
import HallIcon from '~icons/ic/round-storefront';
import GuaranteeIcon from '~icons/ic/round-verified-user';
import type { OnboardableGame } from '../application';
import { section, TicketCard } from './cards';
import { buildChecklistItems, type ChecklistItem } from './checklist';
import type { OnboardingScreen } from './onboarding_screen';

/** Explains the requirements and the benefits of being a provider. */
export const MainQuestCard = observer(({ screen }: { screen: OnboardingScreen }) => {
  const items = buildChecklistItems(screen.capabilities);
  const { games } = screen.selection;
  return (
    <TicketCard
      colors="from-brand to-brand-deep"
      icon={QuestIcon}
      head={<QuestHead done={items.filter(({ state }) => state === 'done').length} total={items.length} />}
    >
      <ul className="flex flex-col gap-8">
        {items.map((item) => (
          <ChecklistRow key={item.title} item={item} onFix={screen.openWalletSetup} />
        ))}
      </ul>
      <Rewards />
      {games.length > 0 && <OpenGames games={games} />}
    </TicketCard>
  );
});

const QuestHead = ({ done, total }: { done: number; total: number }) => (
  <>
    <div className="flex items-center justify-between text-11 font-bold">
      <span className="rounded-6 bg-white/20 px-7 py-3">主线任务</span>
      <span className="tabular-nums">
        进度 {done}/{total}
      </span>
    </div>
    <h2 className="mt-14 text-22 font-black">成为Tavrel大神</h2>
    <p className="mt-4 text-13 text-white/85">达成全部目标，就能开始接单</p>
    <div className="mt-16 h-6 overflow-hidden rounded-full bg-white/20">
      <div
        className="h-full rounded-full bg-white transition-[width] duration-400 ease-out"
        style={{ width: `${Math.max(done / total, 0.04) * 100}%` }}
      />
    </div>
  </>
);

const stateLooks: Record<ChecklistItem['state'], { color: string; icon: Icon }> = {
  done: { color: 'var(--color-accent)', icon: DoneIcon },
  todo: { color: '#f5a524', icon: TodoIcon },
  blocked: { color: 'var(--color-danger)', icon: BlockedIcon },
  later: { color: 'var(--text-color-tertiary)', icon: LaterIcon },
};

function ChecklistRow({ item, onFix }: { item: ChecklistItem; onFix: () => void }) {
  const { title, subtitle, state, actionLabel } = item;
  const { color, icon: Drawing } = stateLooks[state];
  const isLater = state === 'later';
  return (
    <li
      className={`flex min-h-58 items-center gap-10 rounded-14 px-12 py-8 ${
        isLater ? 'bg-page-background' : 'bg-(--tone)/8 dark:bg-(--tone)/14'
      }`}
      style={{ '--tone': color } as CSSProperties}
    >
      <span
        className={`flex size-24 shrink-0 items-center justify-center rounded-full border-[1.5px] border-(--tone) ${
          state === 'done' ? 'bg-accent text-white' : 'text-(--tone)'
        }`}
      >
        <Drawing className="size-14" />
      </span>
      <span className="min-w-0 grow">
        <span className={`block text-14 font-bold ${isLater ? 'text-secondary' : ''}`}>{title}</span>
        <span className={`mt-2 block text-12 ${state === 'blocked' ? 'text-danger' : 'text-secondary'}`}>
          {subtitle}
        </span>
      </span>
      {actionLabel && (
        <Tappable
          onTap={onFix}
          className="tap min-h-32 shrink-0 rounded-full bg-accent px-14 text-12 font-extrabold text-on-accent"
        >
          {actionLabel}
        </Tappable>
      )}
      {state === 'done' && <span className="text-11 font-black tracking-wide text-accent">DONE</span>}
    </li>
  );
}

const rewards: [Icon, string][] = [
  [PageIcon, '大神主页'],
  [HallIcon, '接单大厅'],
  [GuaranteeIcon, '平台担保'],
];

const Rewards = () => (
  <>
    <h3 className="mt-18 flex items-center gap-6 text-13 font-extrabold">
      <RewardIcon className="size-16 text-[#f5a524]" />
      通关奖励
    </h3>
    <ul className="mt-10 flex gap-8">
      {rewards.map(([Drawing, label]) => (
        <li
          key={label}
          className="flex flex-1 flex-col items-center gap-6 rounded-14 border border-[#f5a52433] bg-linear-to-b from-[#f5a524]/14 to-[#f5a524]/4 py-12 text-12 font-bold dark:from-[#f5a524]/20 dark:to-[#f5a524]/8"
        >
          <Drawing className="size-22 text-[#f5a524]" />
          {label}
        </li>
      ))}
    </ul>
  </>
);

const OpenGames = ({ games }: { games: readonly OnboardableGame[] }) => (
  <p className="mt-12 flex items-center gap-8 rounded-14 bg-page-background px-12 py-8 text-12 text-secondary">
    <StackedGameIcons games={games} size={32} step={22} most={6} />
    <span>
      已开放 <b className="text-accent">{games.length}</b> 款游戏可入驻
    </span>
  </p>
);

const route: [title: string, owner: string, description: string][] = [
  ['提交申请', '你', '选好游戏和服务方向，一分钟就能填完'],
  ['顾问对接', '顾问', '专属入驻顾问会在消息里主动联系你'],
  ['签署合同', '你', '签署合同，平台检验'],
  ['缴保证金', '你', '缴纳对应保证金，合同结束随时可退'],
  ['开始接单', '最终关', '进入接单大厅，发挥你的专业能力'],
];

export const OnboardingRouteCard = () => (
  <section className={section}>
    <h2 className="flex items-center gap-7 text-15 font-extrabold">
      <RouteIcon className="size-20 text-accent" />
      通关路线
      <span className="ms-auto rounded-full bg-accent-tint px-9 py-3 text-11 font-bold text-accent">
        共 {route.length} 关
      </span>
    </h2>
    <ol className="mt-16">
      {route.map(([title, owner, description], index) => {
        const isLast = index === route.length - 1;
        return (
          <li key={title} className={`relative flex gap-12 ${isLast ? '' : 'pb-18'}`}>
            {!isLast && (
              <span className="absolute top-34 bottom-2 left-15 border-s-2 border-dashed border-(--color-accent)/30" />
            )}
            <RouteNode number={index + 1} isLast={isLast} />
            <div className={`min-w-0 grow ${isLast ? 'rounded-14 bg-accent-tint p-12' : 'pt-4'}`}>
              <p className={`flex items-center gap-8 text-14 font-bold ${isLast ? 'text-accent' : ''}`}>
                {title}
                <OwnerTag owner={owner} isLast={isLast} />
              </p>
              <p className="mt-3 text-12 text-secondary">{description}</p>
            </div>
          </li>
        );
      })}
    </ol>
  </section>
);

const RouteNode = ({ number, isLast }: { number: number; isLast: boolean }) => (
  <span
    aria-hidden="true"
    className={`flex size-32 shrink-0 items-center justify-center rounded-10 text-13 font-black ${
      isLast
        ? 'mt-12 bg-linear-to-br from-brand to-brand-end text-white shadow-[0_4px_12px_#ec489966]'
        : 'border-[1.5px] border-(--color-accent)/35 text-accent'
    }`}
  >
    {isLast ? <FlagIcon className="size-18" /> : number}
  </span>
);

function OwnerTag({ owner, isLast }: { owner: string; isLast: boolean }) {
  const isAdviser = owner === '顾问';
  return (
    <span
      className={`rounded-4 px-5 py-1 text-10 font-bold ${
        isLast
          ? 'bg-accent text-on-accent'
          : isAdviser
            ? 'bg-confirm/12 text-tone'
            : 'bg-page-background text-secondary'
      }`}
      style={{ '--tone': 'var(--color-confirm)' } as CSSProperties}
    >
      {owner}
    </span>
  );
}

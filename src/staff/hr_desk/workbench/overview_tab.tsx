import { observer } from 'mobx-react-lite';
import { directionText, hrDurationText } from '@/staff/components/work_texts';
import { WorkbenchCard } from '@/staff/components/workbench_card';
import { ReceptionMessageTile } from '@/staff/reception/reception_message_tiles';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import ScopeIcon from '~icons/ic/round-sports-esports';
import TimerIcon from '~icons/ic/round-timer';
import type { HrStaffProfile, HrWorkSummary } from '../hr_records';
import { hrWorkbenchStore } from '../hr_workbench_store';
import type { HrWorkbenchScreen } from './hr_workbench_screen';
import { StaffCard } from './staff_card';
import { SummaryTiles } from './summary_tiles';

/** The HR member, the open tasks and the reception settings. */
export const OverviewTab = observer(({ screen }: { screen: HrWorkbenchScreen }) => {
  const { summary, reception } = hrWorkbenchStore;
  const { profile } = reception;
  return (
    <PullToRefreshList
      rows={profile && summary ? [{ profile, summary }] : []}
      row={(known) => (
        <div className="flex flex-col gap-12">
          <StaffCard profile={known.profile} />
          <SummaryTiles summary={known.summary} screen={screen} />
          <FirstHandlingCard summary={known.summary} />
          <ReceptionMessageTile settings={reception} kind="welcome" />
          <ReceptionMessageTile settings={reception} kind="offlineReply" />
          <ScopeCard scopes={known.profile.scopes} />
        </div>
      )}
      onRefresh={screen.refreshOverview}
      isLoading={screen.scope.isBusy('overview')}
      loadingText="加载工作概览"
      failure={screen.failure ?? ''}
      failureTitle="工作概览加载失败，请稍后重试"
      className="px-16 pt-8 pb-24"
    />
  );
});

const FirstHandlingCard = ({ summary }: { summary: HrWorkSummary }) => {
  const { averageFirstHandlingSeconds30d: seconds, firstHandlingSampleCount30d: count } = summary;
  return (
    <WorkbenchCard className="flex items-center gap-12 p-16">
      <IconTile icon={TimerIcon} color="var(--color-success)" size={42} />
      <div className="min-w-0">
        <p className="text-[1.125rem] font-black tabular-nums">
          {seconds === undefined ? '暂无样本' : hrDurationText(seconds)}
        </p>
        <p className="text-11 text-secondary tabular-nums">近 30 天平均首次处理 · {count} 个样本</p>
      </div>
    </WorkbenchCard>
  );
};

const ScopeCard = ({ scopes }: Pick<HrStaffProfile, 'scopes'>) => (
  <WorkbenchCard>
    <div className="flex items-center justify-between">
      <h2 className="text-15 font-extrabold">负责范围</h2>
      <ScopeIcon className="size-20 text-accent" />
    </div>
    <ul className="mt-12 flex flex-wrap gap-7">
      {(scopes.length ? scopes : [{}]).map((scope, index) => (
        <li key={index} className="rounded-10 bg-accent-tint px-10 py-7 text-11 leading-none font-semibold">
          {directionText(scope, '全部游戏')}
        </li>
      ))}
    </ul>
  </WorkbenchCard>
);

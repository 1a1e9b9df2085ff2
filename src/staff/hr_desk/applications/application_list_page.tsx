import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { directionText } from '@/staff/components/work_texts';
import { WorkbenchCard } from '@/staff/components/workbench_card';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import ApplicationIcon from '~icons/ic/round-assignment-ind';
import ChevronIcon from '~icons/ic/round-chevron-right';
import FilterIcon from '~icons/ic/round-tune';
import type { HrApplication } from '../hr_records';
import { SearchedListView } from '../searched_list_view';
import { filterLabel, type HrApplicationList } from './application_list';
import { HrStatusChip } from './application_parts';

/** The applications tab of the workbench. */
export const HrApplicationListPage = observer(({ screen }: { screen: HrApplicationList }) => (
  <SearchedListView
    people={screen.people}
    filter={<StatusFilter screen={screen} />}
    row={(application) => (
      <HrApplicationRow application={application} onTap={() => screen.open(application)} />
    )}
    loadingText="加载入驻申请"
    failureTitle="申请列表加载失败"
    empty={
      <EmptyStateView icon={ApplicationIcon} title="暂无符合条件的申请" description="换个筛选条件看看" />
    }
  />
));

const StatusFilter = observer(({ screen }: { screen: HrApplicationList }) => {
  const label = filterLabel(screen.status);
  return (
    <Tappable
      label={`筛选申请状态，${label}`}
      onTap={screen.chooseStatus}
      className={`flex min-h-44 shrink-0 items-center gap-6 rounded-14 border bg-surface px-12 text-12 font-bold ${
        screen.status ? 'text-accent' : 'text-secondary'
      }`}
    >
      {label}
      <FilterIcon className="size-18" />
    </Tappable>
  );
});

interface RowProps {
  application: HrApplication;
  onTap: () => void;
}

const HrApplicationRow = ({ application, onTap }: RowProps) => {
  const { applicantNickname, applicantPublicUserId, applicationNo, status } = application;
  const { submittedTime, depositPayDeadline } = application;
  const known = [
    applicantPublicUserId && `ID ${applicantPublicUserId}`,
    applicationNo,
    formatDateTime(submittedTime, '—'),
  ];
  return (
    <WorkbenchCard onTap={onTap} className="flex items-center gap-8 p-16">
      <span className="min-w-0 grow">
        <span className="flex items-center gap-10">
          <span className="min-w-0 grow truncate text-15 font-extrabold">{applicantNickname}</span>
          <HrStatusChip status={status} />
        </span>
        <span className="mt-7 block text-12 text-secondary">{wishText(application)}</span>
        <span className="mt-5 block text-10 text-secondary tabular-nums">
          {known.filter(Boolean).join(' · ')}
        </span>
        {depositPayDeadline && (
          <span className="mt-5 block text-11 font-bold text-tone tone-warning tabular-nums">
            缴费截止 {formatDateTime(depositPayDeadline)}
          </span>
        )}
      </span>
      <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
    </WorkbenchCard>
  );
};

/** 星陨纪元等 3 个方向 */
export function wishText({ intents, intentGameName, intentServiceType }: HrApplication): string {
  const [first] = intents;
  if (first) return `${first.gameName || '未知游戏'}等 ${intents.length} 个方向`;
  return directionText({ gameName: intentGameName, serviceType: intentServiceType }, '未指定游戏');
}

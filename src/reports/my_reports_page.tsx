import type { CSSProperties } from 'react';
import { pages } from '@/app/navigation/pages';
import { followNews } from '@/chat_service/notice_service';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { PagedList, useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import ClosedIcon from '~icons/ic/round-block';
import ChevronIcon from '~icons/ic/round-chevron-right';
import ReportIcon from '~icons/ic/round-flag';
import PendingIcon from '~icons/ic/round-hourglass-top';
import DoubtfulIcon from '~icons/ic/round-report-gmailerrorred';
import VerifiedIcon from '~icons/ic/round-verified';
import { loadMyReports } from './reports_api';
import { reportChanges, reportStatusWords, type UserReport } from './user_report';

export const MyReportsPage: PageView = () => {
  const { reports } = useScreen((scope) => {
    const loadAll = async () => {
      const { rows } = await loadMyReports();
      return { rows, total: rows.length };
    };
    const reports = new PagedList(scope, loadAll, ({ id }) => id);
    reports.follow(reportChanges);
    followNews(scope, reports.refresh);
    return { reports, load: reports.refresh };
  });
  return (
    <PageFrame title="我的举报" subtitle="处理进度与处罚结果">
      <PullToRefreshList
        list={reports}
        loadingText="正在加载举报记录"
        row={(report) => <ReportRow report={report} />}
        gap={10}
        className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
        empty={
          <EmptyStateView
            icon={ReportIcon}
            title="暂无举报记录"
            description="提交的举报会在这里显示处理进度与结果"
          />
        }
      />
    </PageFrame>
  );
};

const STATUS_ICONS: Record<string, Icon> = {
  APPROVED: VerifiedIcon,
  REJECTED: DoubtfulIcon,
  CLOSED: ClosedIcon,
};

const ReportRow = ({ report }: { report: UserReport }) => {
  const { short, tone } = reportStatusWords(report);
  return (
    <Tappable
      onTap={() => push(pages.report, { reportId: report.id })}
      press="tint"
      className="flex w-full items-center rounded-16 border bg-surface p-15 text-start"
    >
      <IconTile icon={STATUS_ICONS[report.status] ?? PendingIcon} color={tone} size={42} />
      <span className="ms-12 min-w-0 grow">
        <span className="block text-14 font-bold">{report.reasonName}</span>
        <span className="mt-5 block truncate text-12 text-secondary">
          {report.targetNickname || '用户'} · {report.targetUsername}
        </span>
      </span>
      <span
        className="ms-10 shrink-0 text-12 font-bold text-tone"
        style={{ '--tone': tone } as CSSProperties}
      >
        {short}
      </span>
      <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
    </Tappable>
  );
};

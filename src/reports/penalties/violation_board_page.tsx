import type { CSSProperties } from 'react';
import { pages } from '@/app/navigation/pages';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { PagedList, useScreen } from '@/ui_kit/screen_model';
import ChevronIcon from '~icons/ic/round-chevron-right';
import BoardIcon from '~icons/ic/round-gavel';
import { loadViolationNotices, type ViolationNotice, type ViolationScope } from './violation_notice';
import {
  formatBanDuration,
  restrictedFeaturesText,
  violationLabels,
  violationReasonText,
} from './violation_texts';

const MOST_SHOWN = 50;

/** The public board of penalties, loaded as a whole. */
export const ViolationBoardPage: PageView = () => {
  const { notices } = useScreen((scope) => {
    const loadAll = async () => {
      const rows = await loadViolationNotices(MOST_SHOWN);
      return { rows, total: rows.length };
    };
    const notices = new PagedList(scope, loadAll, ({ id }) => id);
    return { notices, load: notices.refresh };
  });
  return (
    <PageFrame title="小黑屋" subtitle="平台违规治理公示">
      <PullToRefreshList
        list={notices}
        row={(notice) => <ViolationNoticeRow notice={notice} />}
        gap={12}
        rowsClassName="px-16 pt-8"
        failureTitle="公示记录加载失败"
        empty={<EmptyStateView icon={BoardIcon} title="暂无公示记录" />}
        foot={<div className="h-[calc(env(safe-area-inset-bottom,0px)+24px)] shrink-0" />}
      />
    </PageFrame>
  );
};

const ViolationNoticeRow = ({ notice }: { notice: ViolationNotice }) => (
  <Tappable
    onTap={() => push(pages.violationNotice, { noticeId: notice.id, notice })}
    press="tint"
    className="flex w-full items-center gap-8 rounded-14 border bg-surface py-14 ps-14 pe-8 text-start"
  >
    <span className="min-w-0 flex-1">
      <span className="flex items-center gap-6">
        <span className="truncate text-14 font-bold">{notice.maskedUsername}</span>
        <ScopeChip scope={notice.scope} />
      </span>
      <span className="mt-6 line-clamp-2 text-12 text-secondary">{violationReasonText(notice)}</span>
      <span className="mt-6 block truncate text-11 text-secondary">
        {restrictedFeaturesText(notice)} · {formatBanDuration(notice.banDurationCode)}
      </span>
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
  </Tappable>
);

const tones: Record<ViolationScope, string> = { account: '#f43f5e', community: '#f59e0b' };

const ScopeChip = ({ scope }: { scope: ViolationScope }) => (
  <span
    className="shrink-0 rounded-[5px] bg-(--tone)/15 px-5 py-1 text-10 font-bold text-tone"
    style={{ '--tone': tones[scope] } as CSSProperties}
  >
    {violationLabels[scope].scope}
  </span>
);

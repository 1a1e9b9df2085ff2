import { observer } from 'mobx-react-lite';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ClockIcon from '~icons/ic/outline-access-time';
import AnnouncementIcon from '~icons/ic/round-campaign';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { AnnouncementSummary } from './announcement';
import { AnnouncementListScreen } from './announcement_list_screen';
import { announcementTimeLabel } from './announcement_time';
import { AnnouncementBannerCarousel } from './banner_carousel';

export const AnnouncementListPage: PageView = observer(() => {
  const screen = useScreen((scope) => new AnnouncementListScreen(scope));
  const { rows, banners } = screen;
  return (
    <PageFrame title="平台公告" subtitle="规则调整、活动与重要通知">
      <PullToRefreshList
        rows={rows}
        row={(row) => (
          <AnnouncementListRow
            announcement={row}
            isUnread={screen.isUnread(row)}
            onTap={() => screen.open(row)}
          />
        )}
        gap={10}
        rowsClassName="px-16 pt-4"
        className="pb-[calc(env(safe-area-inset-bottom,0px)+20px)]"
        onRefresh={screen.refresh}
        isLoading={screen.isLoading}
        loadingText="加载公告"
        failure={screen.failure}
        failureTitle="公告加载失败"
        empty={!banners.length && <EmptyStateView icon={AnnouncementIcon} title="暂无公告" />}
      >
        <AnnouncementBannerCarousel banners={banners} onOpen={screen.openBanner} />
        {banners.length > 0 && rows.length > 0 && (
          <h2 className="px-18 pb-4 text-13 font-extrabold text-secondary">全部公告</h2>
        )}
      </PullToRefreshList>
    </PageFrame>
  );
});

interface AnnouncementListRowProps {
  announcement: AnnouncementSummary;
  isUnread: boolean;
  onTap: () => void;
}

const AnnouncementListRow = ({
  announcement: { title, publishTime },
  isUnread,
  onTap,
}: AnnouncementListRowProps) => {
  const time = announcementTimeLabel(publishTime);
  return (
    <Tappable
      label={['公告', isUnread && '未读', title, time].filter(Boolean).join('，')}
      onTap={onTap}
      press="tint"
      className="flex w-full items-start gap-12 rounded-[18px] border bg-surface p-14 text-start"
    >
      <span
        className={`flex size-38 shrink-0 items-center justify-center rounded-[11px] text-accent ${isUnread ? 'bg-accent/16' : 'bg-accent/8'}`}
      >
        <AnnouncementIcon className="size-20" />
      </span>
      <span className="min-w-0 grow">
        <span className="flex gap-6">
          {isUnread && <span className="mt-7 size-7 shrink-0 rounded-full bg-accent" />}
          <span
            className={`line-clamp-2 text-15 leading-[1.35] text-balance ${isUnread ? 'font-extrabold' : 'font-bold'}`}
          >
            {title || '公告详情'}
          </span>
        </span>
        {time && (
          <span className="mt-8 flex items-center gap-4 text-12 text-secondary tabular-nums">
            <ClockIcon className="size-13 text-tertiary" />
            <span className="grow truncate">{time}</span>
            <ChevronIcon className="size-19 text-tertiary rtl:-scale-x-100" />
          </span>
        )}
      </span>
    </Tappable>
  );
};

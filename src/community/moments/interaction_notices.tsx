import { observer } from 'mobx-react-lite';
import { formatRelativeTime } from '@/community/feed/post_card/relative_time';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { type PageView, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import SelectedIcon from '~icons/ic/round-check-circle';
import NoticesIcon from '~icons/ic/round-notifications-none';
import UnselectedIcon from '~icons/ic/round-radio-button-unchecked';
import type { InteractionNotice } from '../records';
import { InteractionNoticesScreen } from './interaction_notices_screen';

/** Likes and comments on the user's moments. */
export const InteractionNoticesPage: PageView = observer(() => {
  const screen = useScreen((scope) => new InteractionNoticesScreen(scope));
  const { list, isManaging, selected, unreadIds, isAllSelected } = screen;
  useBack(isManaging ? () => screen.manage(false) : undefined);
  return (
    <PageFrame title="社区互动" actionLabel={screen.action} onAction={screen.act} className="flex flex-col">
      {unreadIds.length > 0 && (
        <div className="flex min-h-40 shrink-0 items-center justify-between px-16 text-12 text-secondary">
          {isManaging ? (
            <>
              <Tappable onTap={screen.toggleAll} className="tap font-extrabold text-accent">
                {isAllSelected ? '取消全选' : '全选未读'}
              </Tappable>
              <span className="tabular-nums">已选择 {selected.size} 条</span>
            </>
          ) : (
            <span className="tabular-nums">{unreadIds.length} 条未读</span>
          )}
        </div>
      )}
      <PullToRefreshList
        list={list}
        row={(notice) => (
          <NoticeRow
            notice={notice}
            isManaging={isManaging}
            selected={selected.has(notice.id)}
            onTap={() => screen.tap(notice)}
          />
        )}
        gap={10}
        rowsClassName="px-16"
        refreshingText="正在刷新"
        loadingText="加载互动通知"
        failureTitle="互动通知加载失败"
        empty={
          <EmptyStateView icon={NoticesIcon} title="暂无通知" description="有人赞或评论你的动态时会通知你" />
        }
        foot={<div className="h-28 pb-safe" />}
      />
    </PageFrame>
  );
});

interface NoticeRowProps {
  notice: InteractionNotice;
  isManaging: boolean;
  selected: boolean;
  onTap: () => void;
}

const NoticeRow = ({ notice, isManaging, selected, onTap }: NoticeRowProps) => {
  const { fromName, fromAvatarUrl, isLike, isRead, commentContent, createTime } = notice;
  const Mark = selected ? SelectedIcon : UnselectedIcon;
  const action = isLike ? '赞了你的动态' : '评论了你的动态';
  return (
    <Tappable
      aria-pressed={isManaging ? selected : undefined}
      onTap={onTap}
      press="shrink"
      className={`flex w-full items-center gap-10 rounded-16 border bg-surface px-13 py-12 text-start ${
        selected ? 'border-accent' : ''
      }`}
    >
      {isManaging ? (
        <Mark className={`mx-8 size-22 shrink-0 ${selected ? 'text-accent' : 'text-tertiary'}`} />
      ) : (
        <InitialAvatar id="" name={fromName} url={fromAvatarUrl} size={38} emptyLetter="用" />
      )}
      <span className="min-w-0 grow">
        <span className="flex items-center gap-6">
          <span className="line-clamp-2 text-14 font-extrabold wrap-anywhere">{fromName}</span>
          {!isRead && !isManaging && (
            <span role="img" aria-label="未读" className="size-7 shrink-0 rounded-full bg-accent" />
          )}
          <span className="ms-auto shrink-0 text-10 text-tertiary">{formatRelativeTime(createTime)}</span>
        </span>
        <span className="mt-3 line-clamp-4 text-[0.78125rem] leading-[1.4] text-secondary wrap-anywhere">
          {action}
          {commentContent && `：${commentContent}`}
        </span>
      </span>
    </Tappable>
  );
};

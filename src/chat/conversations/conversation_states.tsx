import { observer } from 'mobx-react-lite';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { buildLoadFailureView, EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChatIcon from '~icons/ic/round-forum';
import type { ConversationListScreen } from './conversation_list_screen';
import type { ConversationInboxFilter } from './inbox';

const nothingIn: Record<ConversationInboxFilter, string> = {
  all: '还没有会话',
  pinned: '还没有置顶会话',
  group: '还没有群聊',
  specialCare: '还没有密友',
};

/** Shown in place of the chats. A tap loads more, if there is more. */
export const ConversationListEmpty = observer(({ screen }: { screen: ConversationListScreen }) => {
  const { finished, loadMore } = conversationStore;
  if (screen.isWaiting) {
    return (
      <div className="animate-appear">
        <LoadingView size={56} caption="正在同步会话" />
      </div>
    );
  }
  if (screen.failure) {
    return buildLoadFailureView({
      title: '会话加载失败',
      message: screen.failure,
      onRetry: () => void screen.resume(),
    });
  }
  return (
    <Tappable press="none" onTap={finished ? undefined : () => loadMore(true)} className="w-full">
      <EmptyStateView icon={ChatIcon} title={nothingIn[screen.filter]} />
    </Tappable>
  );
});

/** Shown while the list may be out of date. */
export const ConversationSyncBanner = observer(({ screen }: { screen: ConversationListScreen }) => {
  if (screen.sync === 'idle') return null;
  const isFailed = screen.sync === 'failed';
  return (
    <Tappable
      onTap={isFailed ? screen.resume : undefined}
      className={`flex min-h-34 w-full animate-appear items-center justify-center gap-7 text-11 font-semibold ${isFailed ? 'text-danger' : 'text-secondary'}`}
    >
      {!isFailed && <LoadingIndicator dotSize={3} dotGap={2} />}
      {isFailed ? '消息同步失败，点击重试' : '正在同步消息'}
    </Tappable>
  );
});

import { observer } from 'mobx-react-lite';
import { type ReactNode, type RefObject, useCallback, useEffect } from 'react';
import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { useRowsAtRest } from '@/ui_kit/lists/steady_rows/rows_at_rest';
import { SwipeActionGroup, SwipeActionRow } from '@/ui_kit/lists/swipe_actions';
import type { Icon } from '@/ui_kit/theme/icon';
import FriendIcon from '~icons/ic/round-favorite';
import AllIcon from '~icons/ic/round-forum';
import GroupIcon from '~icons/ic/round-groups';
import PinIcon from '~icons/ic/round-push-pin';
import type { ConversationListScreen } from './conversation_list_screen';
import { ConversationRow } from './conversation_row';
import { ConversationListEmpty, ConversationSyncBanner } from './conversation_states';
import { EntranceReveal } from './entrance_reveal';
import type { ConversationInboxFilter } from './inbox';
import { messageFilterOrder } from './message_filter_order';
import { useKeptPlace } from './row_places';

const filterLooks: Record<ConversationInboxFilter, { label: string; icon: Icon }> = {
  all: { label: '全部', icon: AllIcon },
  pinned: { label: '置顶', icon: PinIcon },
  group: { label: '群聊', icon: GroupIcon },
  specialCare: { label: '密友', icon: FriendIcon },
};

const ConversationFilterBar = observer(({ screen }: { screen: ConversationListScreen }) => (
  <div className="sticky top-0 z-1 bg-page-background px-16 py-5">
    <SegmentedTabs
      items={messageFilterOrder.visible.map((value) => ({ value, ...filterLooks[value] }))}
      selectedValue={screen.filter}
      onSelected={screen.select}
    />
  </div>
));

const idOf = ({ id }: ChatConversation) => id;

interface ConversationListViewProps {
  screen: ConversationListScreen;
  /** The height to keep free at the bottom, as a CSS length. */
  bottomSpace: string;
  /** The scroll container. */
  ref: RefObject<HTMLDivElement | null>;
  /** Shown above the filters. Scrolls with the list. */
  children: ReactNode;
}

export const ConversationListView = observer(
  ({ screen, bottomSpace, ref, children }: ConversationListViewProps) => {
    const { filter } = screen;
    const rows = useRowsAtRest(screen.rows, idOf, ref);
    useKeptPlace(ref, rows, filter);
    const row = useCallback(
      (conversation: ChatConversation) => <ListedConversation screen={screen} conversation={conversation} />,
      [screen],
    );
    return (
      <SwipeActionGroup>
        <PullToRefreshList
          ref={ref}
          data-testid="conversations"
          rows={rows}
          keyOf={({ id }) => `${filter}:${id}`}
          row={row}
          gap={8}
          rowsClassName="px-16 pt-4"
          onRefresh={conversationStore.reload}
          refreshingText="正在同步会话"
          opensAboveRows
          onScroll={screen.scrolls}
          onNearEnd={conversationStore.loadMore}
          empty={<ConversationListEmpty screen={screen} />}
          foot={
            <>
              <NextConversations />
              <div className="shrink-0" style={{ height: bottomSpace }} />
            </>
          }
        >
          {children}
          <ConversationSyncBanner screen={screen} />
          <ConversationFilterBar screen={screen} />
        </PullToRefreshList>
      </SwipeActionGroup>
    );
  },
);

interface ListedConversationProps {
  screen: ConversationListScreen;
  conversation: ChatConversation;
}

const ListedConversation = observer(({ screen, conversation }: ListedConversationProps) => {
  const { type, targetId } = conversation;
  useEffect(() => (type === 'c2c' ? screen.people.show(targetId) : undefined), [screen, type, targetId]);
  return (
    <EntranceReveal data-conversation={conversation.id} animate={screen.hasNewFilter}>
      <div className="overflow-hidden rounded-16 shadow-card">
        <SwipeActionRow actions={screen.actions.swipeActions(conversation, screen.filter)} extentRatio={0.62}>
          <ConversationRow
            conversation={conversation}
            onTap={() => screen.open(conversation)}
            onHold={() => screen.actions.ask(conversation)}
          />
        </SwipeActionRow>
      </div>
    </EntranceReveal>
  );
});

const NextConversations = observer(() => {
  const { isLoadingMore, moreError, loadMore } = conversationStore;
  if (isLoadingMore) return <LoadingView size={28} />;
  if (!moreError) return null;
  return <RetryPill message="加载更多失败" retryLabel="重试" onRetry={() => loadMore(true)} />;
});

import { observer } from 'mobx-react-lite';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { kindSummary } from '@/chat_service/messages/summaries';
import { openChatPage } from '@/chat_service/open_chat';
import { socialRelations } from '@/people/social_relations';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SearchHeader } from '@/ui_kit/inputs/search_field';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { type PageView, useLayer } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ChevronIcon from '~icons/ic/round-chevron-right';
import SearchIcon from '~icons/ic/round-search';
import NothingIcon from '~icons/ic/round-search-off';
import { KeywordHighlightText } from '../message_row/keyword_highlight_text';
import { searchExcerpt, searchResultTime } from '../message_texts';
import { HistorySearchScreen } from './history_search_screen';

interface HistorySearchParams {
  conversationId: string;
  keyword?: string;
  /** Set if the chat is open below this page and scrolls to the message itself. */
  isPicking?: boolean;
}

/** Resolves to the id of the tapped message. */
export const ChatHistorySearchPage: PageView<HistorySearchParams, string> = observer(
  ({ conversationId, keyword, isPicking, close }) => {
    const screen = useScreen((scope) => new HistorySearchScreen(scope, conversationId, keyword));
    const layer = useLayer();
    // After a reload the chat no longer waits for the result.
    const isAwaited = isPicking && !layer?.isReopened;
    const open = ({ id }: ChatMessage) =>
      isAwaited ? close(id) : void openChatPage({ conversationId, messageId: id });
    return (
      <div className="flex size-full flex-col">
        <SearchHeader
          title="聊天记录"
          value={screen.words}
          onChange={screen.search}
          placeholder="搜索当前聊天记录"
          autoFocus={!keyword}
        />
        <main className="min-h-0 grow">
          {screen.keyword ? (
            <ChatSearchResults screen={screen} onOpen={open} />
          ) : (
            <EmptyStateView icon={SearchIcon} title="搜索聊天记录" description="可搜索历史聊天记录" />
          )}
        </main>
      </div>
    );
  },
);

interface ResultsProps {
  screen: HistorySearchScreen;
  onOpen: (message: ChatMessage) => void;
}

const ChatSearchResults = observer(({ screen, onOpen }: ResultsProps) => {
  const { list, keyword, total } = screen;
  return (
    <PullToRefreshList
      list={list}
      isLoading={!list.isLoaded && !list.failure}
      loadingText="搜索聊天记录"
      failureTitle="搜索失败"
      retryLabel="重新搜索"
      empty={<EmptyStateView icon={NothingIcon} title="没有找到相关消息" description="试试其他关键词" />}
      row={(message) => <ResultRow message={message} keyword={keyword} onTap={() => onOpen(message)} />}
      className="px-16 pt-10 pb-24"
      rowsClassName="overflow-hidden rounded-16 bg-surface"
    >
      {list.rows.length > 0 && <p className="pb-8 text-11 text-secondary">找到 {total} 条相关消息</p>}
    </PullToRefreshList>
  );
});

interface ResultRowProps {
  message: ChatMessage;
  keyword: string;
  onTap: () => void;
}

const ResultRow = observer(({ message, keyword, onTap }: ResultRowProps) => {
  const { senderId, senderName, time } = message;
  const avatar = socialRelations.findRelation(senderId)?.avatar ?? message.senderAvatar;
  return (
    <Tappable
      press="tint"
      onTap={onTap}
      className="flex w-full items-center gap-10 border-b px-12 py-10 text-start"
    >
      <InitialAvatar id={senderId} name={senderName} url={avatar} size={42} emptyLetter="用" />
      <span className="min-w-0 grow">
        <span className="block truncate text-13 font-bold">{senderName}</span>
        <KeywordHighlightText
          text={searchExcerpt(kindSummary(message))}
          keyword={keyword}
          className="mt-5 line-clamp-2 text-12 leading-[1.35] text-secondary"
        />
      </span>
      <span className="flex shrink-0 items-center gap-3 text-10 font-medium text-secondary tabular-nums">
        {searchResultTime(time)}
        <ChevronIcon className="size-16 text-tertiary rtl:-scale-x-100" />
      </span>
    </Tappable>
  );
});

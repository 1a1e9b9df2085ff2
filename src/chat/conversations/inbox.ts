import { when } from 'mobx';
import {
  type ChatConversation,
  conversationIdOf,
  placeholderConversation,
} from '@/chat_service/conversations/conversation';
import type { ChatConversationStore } from '@/chat_service/conversations/conversation_store';
import type { UserProfile } from '@/people/user_profile';

/** The filters of the conversation list, in their default order. */
export const inboxFilters = ['all', 'pinned', 'group', 'specialCare'] as const;
export type ConversationInboxFilter = (typeof inboxFilters)[number];

type CloseFriend = Pick<UserProfile, 'imUserId' | 'remark' | 'nickname' | 'avatar'>;

interface InboxViewer {
  /** The user and the sender of platform notices. Their chats are never listed. */
  hiddenIds: readonly string[];
  closeFriends: readonly CloseFriend[];
}

export function filterInboxConversations(
  conversations: readonly ChatConversation[],
  filter: ConversationInboxFilter,
  { hiddenIds, closeFriends }: InboxViewer,
): readonly ChatConversation[] {
  const isListed = ({ type, targetId }: ChatConversation) =>
    type === 'group' || !hiddenIds.includes(targetId);
  const listed = conversations.filter(isListed);
  switch (filter) {
    case 'all':
      return listed;
    case 'pinned':
      return listed.filter(({ isPinned }) => isPinned);
    case 'group':
      return listed.filter(({ type }) => type === 'group');
    case 'specialCare':
      return chatsWith(closeFriends, listed);
  }
}

/** Returns one chat per friend, with a placeholder for those without messages. */
function chatsWith(friends: readonly CloseFriend[], conversations: readonly ChatConversation[]) {
  const byId = new Map(conversations.map((conversation) => [conversation.id, conversation]));
  return friends.map(({ imUserId, remark, nickname, avatar }) => {
    const target = { type: 'c2c', targetId: imUserId } as const;
    const unsaid = { ...placeholderConversation(target, remark || nickname, avatar), preview: '开始聊天' };
    return byId.get(conversationIdOf(target)) ?? unsaid;
  });
}

/** Returns the next unread conversation after the last one, wrapping around at the end. */
export function pickNextUnreadConversation(
  conversations: readonly ChatConversation[],
  lastId: string | undefined,
): ChatConversation | undefined {
  const unread = conversations.filter(({ unreadCount }) => unreadCount > 0);
  const last = unread.findIndex(({ id }) => id === lastId);
  return unread[(last + 1) % unread.length];
}

const MAX_PAGES = 40;

/** Loads further pages until `isThere` returns true or there are no more. */
export async function loadConversationsUntil(store: ChatConversationStore, isThere: () => boolean) {
  for (let page = 0; page < MAX_PAGES; page++) {
    await when(() => !store.isLoading && !store.isLoadingMore);
    if (store.finished || isThere()) return;
    await store.loadMore(true);
    const failure = store.loadError ?? store.moreError;
    if (failure) throw failure;
  }
}

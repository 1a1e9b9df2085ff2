import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, readInt } from '@/core/values/readers';
import { imConfig } from '../login/im_runtime_config';
import type { ChatConversation } from './conversation';

interface KnownConversations {
  conversations: readonly ChatConversation[];
  totalUnread: number;
}

/** As many as a tall screen shows, and some to scroll. */
const KEPT = 30;

const copy = accountCopy<KnownConversations>('im_conversations_v1', (stored) => {
  if (!isJsonObject(stored) || !Array.isArray(stored.conversations)) return undefined;
  return {
    conversations: stored.conversations.map((conversation) => ({
      ...conversation,
      lastTime: conversation.lastTime && new Date(conversation.lastTime),
    })),
    totalUnread: readInt(stored.totalUnread, 0),
  };
});

/** The head of the list of chats, so that the next start can show it before the chat service has answered. */
export const knownConversations = {
  read: copy.read,
  keep({ conversations, totalUnread }: KnownConversations) {
    // The next start shows them before it can tell the platform's notices from people.
    const notices = imConfig.current?.businessNoticeSender;
    const people = conversations.filter(({ targetId }) => targetId !== notices);
    copy.keep({ conversations: people.slice(0, KEPT), totalUnread });
  },
};

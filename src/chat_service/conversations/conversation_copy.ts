import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, readInt } from '@/core/values/readers';
import { imConfig } from '../login/im_runtime_config';
import type { ChatConversation } from './conversation';

interface KnownConversations {
  conversations: readonly ChatConversation[];
  totalUnread: number;
}

/** Enough for a tall screen and some scrolling. */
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

/** The top of the conversation list, shown at the next start until the chat service answers. */
export const knownConversations = {
  read: copy.read,
  keep({ conversations, totalUnread }: KnownConversations) {
    // At the next start the list is shown before the platform's account is known.
    const notices = imConfig.current?.businessNoticeSender;
    const people = conversations.filter(({ targetId }) => targetId !== notices);
    copy.keep({ conversations: people.slice(0, KEPT), totalUnread });
  },
};

import type { ChatClient } from './client';
import { conversationIdOf } from './message_calls';
import type { ChatAnswer, ChatTarget, Conversation } from './records';

interface ConversationPage {
  list: Conversation[];
  /** Where the next page begins; the first one begins at "0". */
  nextSeq: string;
  finished: boolean;
}

export const conversationCalls = (client: ChatClient) => ({
  async conversations(nextSeq: string): Promise<ChatAnswer<ConversationPage>> {
    const { data, ...answer } = await client.ask<ConversationPage>('conversations', { nextSeq });
    return { ...answer, data: data && { ...data, list: client.adoptConversations(data.list) } };
  },

  /** Without `data` when there is none. A deleted one is there, but not listed. */
  async conversation(id: string): Promise<ChatAnswer<Conversation>> {
    const { data, ...answer } = await client.ask<Conversation>('conversation', { id });
    return { ...answer, data: data && client.adoptConversations([data])[0] };
  },

  totalUnread: () => client.ask<number>('totalUnread'),

  /** The number of the newest event that this page has heard. */
  newestEvent: () => client.connection.seen,

  /** What was told after the event `seen` stays unread. */
  markRead: (id: string, seen = client.connection.seen) => client.ask('markRead', { id, seen }),

  setDraft: (id: string, text?: string) => client.ask('setDraft', { id, text }),

  pin: (id: string, on: boolean) => client.ask('pin', { id, on }),

  setReceiveOption: (target: { userIds: string[] } | { groupId: string }, option: 0 | 1 | 2) =>
    client.ask('setReceiveOption', { ...target, option }),

  /** Messages that came after the event `seen` stay. */
  async clearHistory(target: ChatTarget, seen = client.connection.seen): Promise<ChatAnswer> {
    const id = conversationIdOf(target);
    const answer = await client.ask('clearHistory', { id, seen });
    if (!answer.code) client.device.clear(id);
    return answer;
  },

  /** The messages stay. The conversation returns with the next one, also with one that came after the event `seen`. */
  deleteConversations: (ids: string[], seen = client.connection.seen) =>
    client.ask<{ id: string; code: number; desc: string }[]>('deleteConversations', { ids, seen }),
});

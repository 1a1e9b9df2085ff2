import type { ChatClient } from './client';
import { conversationIdOf } from './message_calls';
import type { ChatAnswer, ChatTarget, Conversation } from './records';

interface ConversationPage {
  list: Conversation[];
  /** The cursor of the next page. The first page has "0". */
  nextSeq: string;
  finished: boolean;
}

export const conversationCalls = (client: ChatClient) => ({
  async conversations(nextSeq: string): Promise<ChatAnswer<ConversationPage>> {
    const { data, ...answer } = await client.ask<ConversationPage>('conversations', { nextSeq });
    return { ...answer, data: data && { ...data, list: client.adoptConversations(data.list) } };
  },

  /** Has no `data` if the conversation does not exist. A deleted one has `isListed: false`. */
  async conversation(id: string): Promise<ChatAnswer<Conversation>> {
    const { data, ...answer } = await client.ask<Conversation>('conversation', { id });
    return { ...answer, data: data && client.adoptConversations([data])[0] };
  },

  totalUnread: () => client.ask<number>('totalUnread'),

  /** The number of the last event that this page has received. */
  newestEvent: () => client.connection.seen,

  /** Messages after the event `seen` stay unread. */
  markRead: (id: string, seen = client.connection.seen) => client.ask('markRead', { id, seen }),

  setDraft: (id: string, text?: string) => client.ask('setDraft', { id, text }),

  pin: (id: string, on: boolean) => client.ask('pin', { id, on }),

  setReceiveOption: (target: { userIds: string[] } | { groupId: string }, option: 0 | 1 | 2) =>
    client.ask('setReceiveOption', { ...target, option }),

  /** Keeps messages after the event `seen`. */
  async clearHistory(target: ChatTarget, seen = client.connection.seen): Promise<ChatAnswer> {
    const id = conversationIdOf(target);
    const answer = await client.ask('clearHistory', { id, seen });
    if (!answer.code) client.device.clear(id);
    return answer;
  },

  /** Keeps the history. A message after the event `seen` brings the conversation back. */
  deleteConversations: (ids: string[], seen = client.connection.seen) =>
    client.ask<{ id: string; code: number; desc: string }[]>('deleteConversations', { ids, seen }),
});

import type { ChatClient } from './client';
import {
  type ChatAnswer,
  type ChatTarget,
  type HistoryPage,
  type HistoryQuery,
  type Member,
  type Message,
  type MessageSearch,
  type MessageSearchPage,
  messageStates,
  type Receipt,
  type SendOptions,
} from './records';
import { byConversation, containsWord } from './search';
import { UploadError, withUploads } from './uploads';

const done = <T>(data: T): ChatAnswer<T> => ({ code: 0, desc: '', data });

const idsOf = (messages: Message[]) => messages.map(({ msgId }) => msgId);

export const conversationIdOf = ({ userId, groupId }: ChatTarget) =>
  groupId ? `group_${groupId}` : `c2c_${userId}`;

export const messageCalls = (client: ChatClient) => ({
  /** Uploads the files of a message, unless that is done, and returns the message for `send`. */
  async upload(message: Message, signal?: AbortSignal): Promise<ChatAnswer<Message>> {
    const onProgress = (fraction: number) =>
      client.tell(['sendProgress', message, Math.round(fraction * 100)]);
    try {
      return done({ ...message, ...(await withUploads(client, message, onProgress, signal)) } as Message);
    } catch (error) {
      if (error instanceof UploadError) return { code: error.code, desc: error.message };
      throw error;
    }
  },

  /** Fails as soon as the connection is lost. Retrying is safe, because the gateway recognises the id. */
  async send(message: Message, options: SendOptions): Promise<ChatAnswer<Message>> {
    const { msgId, elemType, elem, atUserIds, clientTime } = message;
    client.busy.add(msgId);
    const args = { ...options, elemType, elem, atUserIds, clientTime };
    const { data, ...answer } = await client.ask<Message>('send', args, msgId);
    client.busy.delete(msgId);
    return { ...answer, data: data && client.adopt([withPaths(data, elem)])[0] };
  },

  /**
   * A local page may be outdated. There can be a gap between it and the newest page of the cloud.
   */
  async history(query: HistoryQuery): Promise<ChatAnswer<HistoryPage>> {
    if (query.from === 'localNewest') return done(await localPage(client, query));
    const { data, ...answer } = await client.ask<HistoryPage>('history', query);
    return { ...answer, data: data && { ...data, messages: client.adopt(data.messages) } };
  },

  async findMessages(ids: string[]): Promise<ChatAnswer<Message[]>> {
    const { data, ...answer } = await client.ask<Message[]>('findMessages', { ids });
    return { ...answer, data: data && client.adopt(data) };
  },

  async mergedMessages({ msgId }: Message): Promise<ChatAnswer<Message[]>> {
    const { data, ...answer } = await client.ask<Message[]>('mergedMessages', { msgId });
    return { ...answer, data: data?.map(client.complete) };
  },

  async searchMessages(
    source: 'local' | 'cloud',
    search: MessageSearch,
  ): Promise<ChatAnswer<MessageSearchPage>> {
    const { data, ...answer } =
      source === 'local'
        ? done(await searchDevice(client, search))
        : await client.ask<MessageSearchPage>('searchMessages', search);
    const items = data?.items.map((item) => ({ ...item, messages: item.messages.map(client.complete) }));
    return { ...answer, data: data && { ...data, items: items! } };
  },

  sendReadReceipts: (messages: Message[]) => client.ask('sendReadReceipts', { ids: idsOf(messages) }),

  readReceipts: (messages: Message[]) => client.ask<Receipt[]>('readReceipts', { ids: idsOf(messages) }),

  groupReadMembers: ({ msgId }: Pick<Message, 'msgId'>, filter: 0 | 1, nextSeq: number, count: number) =>
    client.ask<{ members: Member[]; nextSeq: number; finished: boolean }>('groupReadMembers', {
      msgId,
      filter,
      nextSeq,
      count,
    }),

  revoke: ({ msgId }: Message) => client.ask('revoke', { msgId }),

  async deleteMessages(messages: Message[]): Promise<ChatAnswer> {
    const ids = idsOf(messages);
    for (const id of ids) client.busy.add(id);
    const answer = await client.ask('deleteMessages', { ids });
    for (const id of ids) client.busy.delete(id);
    if (!answer.code) client.device.remove(messages);
    return answer;
  },

  async setLocalCustomData({ msgId }: Message, text: string): Promise<ChatAnswer> {
    await client.device.writeNote(msgId, text);
    return done(undefined);
  },

  /** Returns the translations by source text. */
  translate: (texts: string[], from: string, to: string) =>
    client.ask<Record<string, string>>('translate', { texts, from, to }),

  voiceToText: (url: string, language: string) => client.ask<string>('voiceToText', { url, language }),
});

/** The gateway does not return the local paths of files. */
const withPaths = (message: Message, elem: Message['elem']) =>
  ('path' in elem ? { ...message, elem } : message) as Message;

async function localPage(client: ChatClient, query: HistoryQuery): Promise<HistoryPage> {
  const { count } = query;
  const id = conversationIdOf(query);
  const messages = await client.device.newest(id, count);
  // One page of the cloud could not close a larger gap.
  const isBehind = Number(messages[0]?.seq) + count < (client.newestOf(id) ?? 0);
  return { messages: isBehind ? [] : messages.map(client.complete) };
}

async function searchDevice(client: ChatClient, search: MessageSearch): Promise<MessageSearchPage> {
  const { conversationId, keywords, pageSize, pageIndex } = search;
  const found = await client.device.find(
    (message) => message.status !== messageStates.revoked && containsWord(message, keywords),
    conversationId,
  );
  // The device stores messages by conversation.
  found.sort((one, other) => other.serverTime - one.serverTime);
  const page = found.slice(pageIndex * pageSize, (pageIndex + 1) * pageSize);
  return { total: found.length, cursor: '', items: byConversation(page, found) };
}

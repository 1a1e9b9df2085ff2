import { downloadFile } from '@/core/storage/media_download';
import { fileStore } from '../file_store';
import type { ChatClient } from './client';
import {
  type ChatAnswer,
  type ChatElem,
  type ChatTarget,
  type HistoryPage,
  type HistoryQuery,
  type Member,
  type Message,
  type MessageSearch,
  type MessageSearchPage,
  messageStates,
  type OnlineUrls,
  type Receipt,
  type SendOptions,
} from './records';
import { byConversation, containsWord } from './search';
import type { Sending } from './sending';

const done = <T>(data: T): ChatAnswer<T> => ({ code: 0, desc: '', data });

const idsOf = (messages: Message[]) => messages.map(({ msgId }) => msgId);

export const conversationIdOf = ({ userId, groupId }: ChatTarget) =>
  groupId ? `group_${groupId}` : `c2c_${userId}`;

export const messageCalls = (client: ChatClient, sending: Sending) => ({
  /** The same message can be sent again after a failure: it arrives once at most. */
  send: (message: Message, options: SendOptions) => sending.send(message, options),

  /**
   * A local page may be old. Once the cloud's newest page is there, keep of it only what that page reaches:
   * between the two can be messages that neither has.
   */
  async history(query: HistoryQuery): Promise<ChatAnswer<HistoryPage>> {
    if (query.from === 'localOlder') return done(await localPage(client, query));
    const { anchor } = query;
    const anchorId = typeof anchor === 'string' ? anchor : anchor?.msgId;
    const { data, ...answer } = await client.ask<HistoryPage>('history', { ...query, anchor: anchorId });
    return { ...answer, data: data && { ...data, messages: client.adopt(data.messages) } };
  },

  async findMessages(ids: string[]): Promise<ChatAnswer<Message[]>> {
    const { data, ...answer } = await client.ask<Message[]>('findMessages', { ids });
    return { ...answer, data: data && client.adopt(data) };
  },

  onlineUrls: async ({ elemType, elem }: Message): Promise<ChatAnswer<OnlineUrls>> =>
    done({
      soundUrl: elemType === 4 ? elem.url : '',
      videoUrl: elemType === 5 ? elem.url : '',
      snapshotUrl: elemType === 5 ? elem.snapshotUrl : '',
      fileUrl: elemType === 6 ? elem.url : '',
    }),

  mergedMessages: ({ msgId }: Message) => client.ask<Message[]>('mergedMessages', { msgId }),

  async searchMessages(
    source: 'local' | 'cloud',
    search: MessageSearch,
  ): Promise<ChatAnswer<MessageSearchPage>> {
    if (source === 'local') return done(await searchDevice(client, search));
    const { data, ...answer } = await client.ask<MessageSearchPage>('searchMessages', search);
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
    const answer = await client.ask('deleteMessages', { ids: idsOf(messages) });
    if (!answer.code) client.device.remove(messages);
    return answer;
  },

  async setLocalCustomData({ msgId }: Message, text: string): Promise<ChatAnswer> {
    await client.device.writeNote(msgId, text);
    return done(undefined);
  },

  /** Writes a file of the message to `path` and gives the message that knows it. */
  async download(
    message: Message,
    imageType: number,
    snapshot: boolean,
    path: string,
  ): Promise<ChatAnswer<Message>> {
    const file = fileOf(message, imageType, snapshot);
    if (!file?.url) return { code: 7011, desc: 'The message has no such file' };
    const onProgress = (received: number, total: number) =>
      client.tell(['downloadProgress', message.msgId, received, total]);
    try {
      const blob = await downloadFile(file.url, { onProgress });
      await fileStore.write(path, blob, path.split('/').pop() ?? '');
      return done({ ...message, ...file.stored(path) } as Message);
    } catch (error) {
      return { code: 20004, desc: String(error) };
    }
  },

  /** Gives the translations by their source text. */
  translate: (texts: string[], from: string, to: string) =>
    client.ask<Record<string, string>>('translate', { texts, from, to }),

  voiceToText: (url: string, language: string) => client.ask<string>('voiceToText', { url, language }),
});

async function localPage(client: ChatClient, query: HistoryQuery): Promise<HistoryPage> {
  const { count, anchor } = query;
  const id = conversationIdOf(query);
  const anchorSeq = typeof anchor === 'string' ? await seqOf(client, id, anchor) : Number(anchor?.seq);
  const messages = await client.device.older(id, count, anchorSeq || undefined);
  // So far behind the newest message, a cloud page could not close the gap.
  const isBehind = !anchor && Number(messages[0]?.seq) + count < (client.newestOf(id) ?? 0);
  return { messages: isBehind ? [] : messages.map(client.complete) };
}

async function seqOf(client: ChatClient, conversationId: string, msgId: string): Promise<number> {
  const [found] = await client.device.find((message) => message.msgId === msgId, conversationId);
  return Number(found?.seq);
}

async function searchDevice(client: ChatClient, search: MessageSearch): Promise<MessageSearchPage> {
  const { conversationId, keywords, pageSize, pageIndex } = search;
  const found = await client.device.find(
    (message) => message.status !== messageStates.revoked && containsWord(message, keywords),
    conversationId,
  );
  const page = found.slice(pageIndex * pageSize, (pageIndex + 1) * pageSize).map(client.complete);
  return { total: found.length, cursor: '', items: byConversation(page) };
}

interface MessageFile {
  url: string;
  /** The content with the place of the file on this device. */
  stored: (path: string) => ChatElem;
}

function fileOf(message: Message, imageType: number, snapshot: boolean): MessageFile | undefined {
  const { elemType, elem } = message;
  if (elemType === 3) {
    const chosen = elem.images.find(({ type }) => type === imageType) ?? elem.images[0];
    const images = (path: string) =>
      elem.images.map((version) => (version === chosen ? { ...version, localPath: path } : version));
    const own = (path: string) => (imageType === 0 ? path : elem.path);
    return (
      chosen && {
        url: chosen.url,
        stored: (path) => ({ elemType, elem: { ...elem, path: own(path), images: images(path) } }),
      }
    );
  }
  if (elemType === 5 && snapshot) {
    return {
      url: elem.snapshotUrl,
      stored: (path) => ({ elemType, elem: { ...elem, snapshotPath: path } }),
    };
  }
  if (elemType !== 4 && elemType !== 5 && elemType !== 6) return undefined;
  return { url: elem.url, stored: (path) => ({ elemType, elem: { ...elem, path } }) as ChatElem };
}

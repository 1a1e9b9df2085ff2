import type { ChatClient } from './client';
import type { ChatAnswer, ChatElem, Message, SendOptions } from './records';
import { UploadError, withUploads } from './uploads';

/**
 * Sends messages. The gateway knows each by its id and never takes it twice, so whoever keeps a message can send
 * it again after a failure or a restart.
 */
export class Sending {
  /** By chat: the uploads so far. */
  private readonly uploads = new Map<string, Promise<unknown>>();

  constructor(private readonly client: ChatClient) {}

  /** Files that are still being worked on go up when they are ready. The message keeps its turn meanwhile. */
  async send(
    message: Message,
    options: SendOptions,
    filesReady?: Promise<unknown>,
  ): Promise<ChatAnswer<Message>> {
    const { sending } = this.client;
    const { msgId, atUserIds, clientTime } = message;
    sending.add(msgId);
    try {
      const content = await this.upload(message, options, filesReady);
      if (!sending.has(msgId)) throw new DOMException('The message was cancelled', 'AbortError');
      const args = { ...options, ...content, atUserIds, clientTime };
      const { code, desc, data } = await this.client.ask<Message>('send', args, msgId);
      if (!data) return { code, desc };
      return { code, desc, data: this.client.adopt([withPaths(data, content)])[0] };
    } catch (error) {
      if (error instanceof UploadError) return { code: error.code, desc: error.message };
      throw error;
    } finally {
      sending.delete(msgId);
    }
  }

  /** A message whose files are still on their way is not sent after all; `send` fails with an "AbortError". */
  cancel(msgId: string) {
    this.client.sending.delete(msgId);
  }

  /** Several files go up at once, but arrive in the order in which they were sent. */
  private async upload(
    message: Message,
    { userId, groupId }: SendOptions,
    filesReady?: Promise<unknown>,
  ): Promise<ChatElem> {
    const { elemType, elem } = message;
    if (!('path' in elem)) return { elemType, elem } as ChatElem;
    const chat = `${userId} ${groupId}`;
    const before = this.uploads.get(chat);
    const onProgress = (fraction: number) =>
      this.client.tell(['sendProgress', message, Math.round(fraction * 100)]);
    const content = Promise.resolve(filesReady).then(() => withUploads(this.client, message, onProgress));
    this.uploads.set(chat, Promise.allSettled([content, before]));
    const [ready] = await Promise.all([content, before]);
    return ready;
  }
}

/** The gateway does not tell where the files of a message lie on this device. */
const withPaths = (message: Message, { elem }: ChatElem) =>
  ('path' in elem ? { ...message, elem } : message) as Message;

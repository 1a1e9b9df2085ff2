import { isJsonObject } from '@/core/values/readers';
import { preferences } from '../storage';
import type { ChatClient } from './client';
import type { ChatAnswer, ChatElem, Message, SendOptions } from './records';
import { UploadError, withUploads } from './uploads';

interface Unsent {
  message: Message;
  options: SendOptions;
}

const PREFIX = 'chat.unsent.';

/**
 * Sends messages, and keeps each on the device until the gateway has answered. What a reload interrupted
 * goes on after the next login; the gateway knows a message by its id and never takes it twice.
 */
export class Sending {
  /** Every login takes up what was left, and must not take up what is still on its way. */
  private readonly underWay = new Set<string>();
  /** By chat: the uploads so far. */
  private readonly uploads = new Map<string, Promise<unknown>>();

  constructor(private readonly client: ChatClient) {}

  async send(message: Message, options: SendOptions): Promise<ChatAnswer<Message>> {
    const { sending } = this.client;
    sending.add(message.msgId);
    if (!options.onlineOnly) this.keep({ message, options });
    const answer = await this.deliver({ message, options });
    sending.delete(message.msgId);
    return answer;
  }

  /** Takes up what the last page left. Its messages are new to this page, so events bring them. */
  resume() {
    const mine = `${PREFIX}${this.client.userId}.`;
    for (const key of preferences.keys().filter((name) => name.startsWith(mine))) {
      const unsent = readUnsent(preferences.read(key));
      if (!unsent) preferences.remove(key);
      else if (!this.underWay.has(unsent.message.msgId)) void this.deliver(unsent);
    }
  }

  private async deliver({ message, options }: Unsent): Promise<ChatAnswer<Message>> {
    const { msgId, atUserIds, clientTime } = message;
    const key = this.keyOf(msgId);
    this.underWay.add(msgId);
    try {
      const content = await this.upload(message, options);
      const args = { ...options, ...content, atUserIds, clientTime };
      const { code, desc, data } = await this.client.ask<Message>('send', args, msgId);
      if (!data) return { code, desc };
      return { code, desc, data: this.client.adopt([withPaths(data, content)])[0] };
    } catch (error) {
      if (error instanceof UploadError) return { code: error.code, desc: error.message };
      throw error;
    } finally {
      preferences.remove(key);
      this.underWay.delete(msgId);
    }
  }

  /** Several files go up at once, but arrive in the order in which they were sent. */
  private async upload(message: Message, { userId, groupId }: SendOptions): Promise<ChatElem> {
    const { elemType, elem } = message;
    if (!('path' in elem)) return { elemType, elem } as ChatElem;
    const chat = `${userId} ${groupId}`;
    const before = this.uploads.get(chat);
    const content = withUploads(this.client, message, (fraction) =>
      this.client.tell(['sendProgress', message, Math.round(fraction * 100)]),
    );
    this.uploads.set(chat, Promise.allSettled([content, before]));
    const [ready] = await Promise.all([content, before]);
    return ready;
  }

  /** A device without room sends all the same. */
  private keep(unsent: Unsent) {
    try {
      preferences.write(this.keyOf(unsent.message.msgId), JSON.stringify(unsent));
    } catch {}
  }

  private keyOf = (msgId: string) => `${PREFIX}${this.client.userId}.${msgId}`;
}

function readUnsent(text = ''): Unsent | undefined {
  try {
    const unsent: unknown = JSON.parse(text);
    return isJsonObject(unsent) && isJsonObject(unsent.message) ? (unsent as unknown as Unsent) : undefined;
  } catch {
    return undefined;
  }
}

/** The gateway does not tell where the files of a message lie on this device. */
const withPaths = (message: Message, { elem }: ChatElem) =>
  ('path' in elem ? { ...message, elem } : message) as Message;

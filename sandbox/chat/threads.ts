import type { ChatElem } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import { type World, worldPart } from '../world';
import type { Sender } from './calls';
import type { Entry } from './inboxes';

/** A message as the gateway keeps it, once for all who see it. */
export interface StoredMessage {
  readonly msgId: string;
  readonly thread: Thread;
  readonly sender: Sender;
  /** Its place in the thread, from 1 on. */
  readonly seq: number;
  readonly random: number;
  readonly serverTime: number;
  readonly clientTime: number;
  readonly content: ChatElem;
  readonly cloudCustomData: string;
  readonly atUserIds: readonly string[];
  readonly needReadReceipt: boolean;
  readonly excludedFromLast: boolean;
  readonly excludedFromUnread: boolean;
  /** The only one who sees it, if it is not for all. */
  readonly onlyFor?: Account;
  /** What a record of another chat holds. */
  readonly excerpt?: readonly StoredMessage[];
  revoker?: Sender;
  /** In a group: the chat ids of those who confirmed that they read it. */
  readers?: Set<string>;
}

/** What was said between two people or in a group. */
export interface Thread {
  readonly groupId: string;
  readonly messages: StoredMessage[];
  /** The conversation as each of those has it who ever took part. */
  readonly entries: Set<Entry>;
  /** Between two people: up to which place each has read, by his chat id. */
  readonly readTo: Map<string, number>;
}

export const isReadBy = ({ thread, seq, readers }: StoredMessage, imUserId: string): boolean =>
  thread.groupId ? readers?.has(imUserId) === true : (thread.readTo.get(imUserId) ?? 0) >= seq;

/** In a one-to-one chat a confirmation stands for all that was said until now. */
export function markReadBy(message: StoredMessage, imUserId: string) {
  const { thread } = message;
  if (!thread.groupId) thread.readTo.set(imUserId, thread.messages.length);
  message.readers ??= new Set();
  message.readers.add(imUserId);
}

export type NewMessage = Omit<StoredMessage, 'thread' | 'seq' | 'serverTime'> & { serverTime?: number };

export class Threads {
  private readonly threads = new Map<string, Thread>();
  private readonly byId = new Map<string, StoredMessage>();
  /** Hears of every message that is kept. */
  onNew: (message: StoredMessage) => void = () => {};

  constructor(private readonly world: World) {}

  ofGroup(groupId: string): Thread {
    return this.open(`group ${groupId}`, groupId);
  }

  between(one: string, other: string): Thread {
    return this.open([one, other].sort().join(' '), '');
  }

  find(msgId: string): StoredMessage | undefined {
    return this.byId.get(msgId);
  }

  /** Times never run back within a thread, whatever the clock does, because clients sort by them. */
  append(thread: Thread, message: NewMessage): StoredMessage {
    const newest = thread.messages.at(-1)?.serverTime ?? 0;
    const now = message.serverTime ?? Math.floor(this.world.now() / 1000);
    // Field by field: to spread an object takes twenty times as long, and a long chat has 10,000 of them.
    const stored: StoredMessage = {
      msgId: message.msgId,
      thread,
      sender: message.sender,
      seq: thread.messages.length + 1,
      random: message.random,
      serverTime: Math.max(newest, now),
      clientTime: message.clientTime,
      content: message.content,
      cloudCustomData: message.cloudCustomData,
      atUserIds: message.atUserIds,
      needReadReceipt: message.needReadReceipt,
      excludedFromLast: message.excludedFromLast,
      excludedFromUnread: message.excludedFromUnread,
      onlyFor: message.onlyFor,
      excerpt: message.excerpt,
      revoker: message.revoker,
    };
    thread.messages.push(stored);
    this.byId.set(stored.msgId, stored);
    return stored;
  }

  private open(key: string, groupId: string): Thread {
    let thread = this.threads.get(key);
    if (!thread) {
      thread = { groupId, messages: [], entries: new Set(), readTo: new Map() };
      this.threads.set(key, thread);
    }
    return thread;
  }
}

/** All that was ever said. */
export const threadsIn = worldPart((world) => new Threads(world));

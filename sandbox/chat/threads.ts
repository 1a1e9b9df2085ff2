import type { ChatElem } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import { type World, worldPart } from '../world';
import type { Sender } from './calls';
import type { Entry } from './inboxes';

/** A stored message, shared by everyone who sees it. */
export interface StoredMessage {
  readonly msgId: string;
  readonly thread: Thread;
  readonly sender: Sender;
  /** The sequence number in the thread, starting at 1. */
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
  /** If set, only this account sees the message. */
  readonly onlyFor?: Account;
  /** The messages of a merged record. */
  readonly excerpt?: readonly StoredMessage[];
  revoker?: Sender;
  /** In groups: the chat user ids with a read receipt. */
  readers?: Set<string>;
}

/** The messages between two people or in a group. */
export interface Thread {
  readonly groupId: string;
  readonly messages: StoredMessage[];
  /** The views of all current and former participants. */
  readonly entries: Set<Entry>;
  /** In one-to-one chats: the last read sequence number by chat user id. */
  readonly readTo: Map<string, number>;
}

export const isReadBy = ({ thread, seq, readers }: StoredMessage, imUserId: string): boolean =>
  thread.groupId ? readers?.has(imUserId) === true : (thread.readTo.get(imUserId) ?? 0) >= seq;

/** In one-to-one chats a receipt also covers all earlier messages. */
export function markReadBy(message: StoredMessage, imUserId: string) {
  const { thread, seq } = message;
  if (!thread.groupId) thread.readTo.set(imUserId, Math.max(thread.readTo.get(imUserId) ?? 0, seq));
  message.readers ??= new Set();
  message.readers.add(imUserId);
}

export type NewMessage = Omit<StoredMessage, 'thread' | 'seq' | 'serverTime'> & { serverTime?: number };

export class Threads {
  private readonly threads = new Map<string, Thread>();
  private readonly byId = new Map<string, StoredMessage>();
  /** Called for every stored message. */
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

  /** Times never decrease within a thread, because clients sort by them. */
  append(thread: Thread, message: NewMessage): StoredMessage {
    const newest = thread.messages.at(-1)?.serverTime ?? 0;
    const now = message.serverTime ?? Math.floor(this.world.now() / 1000);
    // Copied field by field, because spreading is twenty times slower and long chats have 10,000 messages.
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

/** All stored messages. */
export const threadsIn = worldPart((world) => new Threads(world));

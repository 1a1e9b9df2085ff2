import type { ChatTarget } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import { type World, worldPart } from '../world';
import type { Sender } from './calls';
import { groupsIn } from './groups/groups';
import { type StoredMessage, type Thread, threadsIn } from './threads';

/** One person's view of a conversation. */
export interface Entry {
  readonly id: string;
  readonly owner: Account;
  readonly thread: Thread;
  /** The other person of a one-to-one chat. */
  readonly peer?: Sender;
  /** The sequence number of the last message for the owner. Later ones are hidden after leaving a group. */
  heard: number;
  clearedTo: number;
  readonly deleted: Set<StoredMessage>;
  /** Unread messages with the number of the event that delivered them. */
  readonly unread: Map<StoredMessage, number>;
  /** The message shown in the conversation list. */
  last?: StoredMessage;
  /** The time of the last cleared message, in seconds. */
  emptiedAt: number;
  /** False after deletion, until the next message. */
  isListed: boolean;
  isPinned: boolean;
  receiveOption: 0 | 1 | 2;
  draft: string;
}

export const sees = (entry: Entry, message: StoredMessage) =>
  message.seq <= entry.heard &&
  message.seq > entry.clearedTo &&
  !entry.deleted.has(message) &&
  (!message.onlyFor || message.onlyFor === entry.owner);

/** The time of the last message, in seconds. A cleared conversation keeps its position in the list. */
export const lastTimeOf = ({ last, emptiedAt }: Entry) => last?.serverTime ?? emptiedAt;

/** The visible messages before `seq`, newest first. */
export function* olderThan(entry: Entry, seq: number): Generator<StoredMessage> {
  const { messages } = entry.thread;
  for (let index = Math.min(seq - 1, entry.heard, messages.length) - 1; index >= entry.clearedTo; index--) {
    const message = messages[index]!;
    if (sees(entry, message)) yield message;
  }
}

/** The visible messages after `seq`, oldest first. */
export function* newerThan(entry: Entry, seq: number): Generator<StoredMessage> {
  const { messages } = entry.thread;
  for (let index = Math.max(seq, entry.clearedTo); index < Math.min(entry.heard, messages.length); index++) {
    const message = messages[index]!;
    if (sees(entry, message)) yield message;
  }
}

/** Updates `last` after it was removed. */
export function refreshLast(entry: Entry) {
  entry.last = undefined;
  for (const message of olderThan(entry, Number.POSITIVE_INFINITY)) {
    if (message.excludedFromLast) continue;
    entry.last = message;
    return;
  }
}

/** A person's view of a chat, if there is one. Group members see the whole history. */
export function entryOf(world: World, me: Account, { userId, groupId }: ChatTarget): Entry | undefined {
  const inboxes = inboxesIn(world);
  if (!groupId) return inboxes.of(me).get(`c2c_${userId}`);
  if (!groupsIn(world).find(groupId)?.has(me)) return inboxes.of(me).get(`group_${groupId}`);
  const entry = inboxes.open(me, threadsIn(world).ofGroup(groupId));
  entry.heard = entry.thread.messages.length;
  return entry;
}

/** All conversations by owner. */
export class Inboxes {
  private readonly inboxes = new Map<Account, Map<string, Entry>>();

  of(owner: Account): Map<string, Entry> {
    let inbox = this.inboxes.get(owner);
    if (!inbox) {
      inbox = new Map();
      this.inboxes.set(owner, inbox);
    }
    return inbox;
  }

  open(owner: Account, thread: Thread, peer?: Sender): Entry {
    const inbox = this.of(owner);
    const id = peer ? `c2c_${peer.imUserId}` : `group_${thread.groupId}`;
    let entry = inbox.get(id);
    if (!entry) {
      entry = {
        id,
        owner,
        thread,
        peer,
        heard: 0,
        clearedTo: 0,
        deleted: new Set(),
        unread: new Map(),
        emptiedAt: 0,
        isListed: false,
        isPinned: false,
        receiveOption: 0,
        draft: '',
      };
      inbox.set(id, entry);
      thread.entries.add(entry);
    }
    return entry;
  }

  /** The number of unread messages without muted chats. */
  unreadOf(owner: Account): number {
    let total = 0;
    for (const { unread, isListed, receiveOption } of this.of(owner).values()) {
      if (isListed && receiveOption === 0) total += unread.size;
    }
    return total;
  }
}

export const inboxesIn = worldPart(() => new Inboxes());

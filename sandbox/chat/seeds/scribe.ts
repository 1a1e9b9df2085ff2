import type { ChatElem } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import type { World } from '../../world';
import type { Sender } from '../calls';
import { type Entry, type Inboxes, inboxesIn } from '../inboxes';
import { type StoredMessage, type Thread, type Threads, threadsIn } from '../threads';
import { contents } from './contents';

export interface Line {
  from: Sender;
  content: ChatElem;
  /** The age of the message. */
  minutes: number;
  /** Other fields, such as a quote. */
  extra?: Partial<StoredMessage>;
}

/** Consecutive lines, the last one `ago` minutes ago. */
export function talk(
  ago: number,
  lines: [from: Sender, said: ChatElem | string, extra?: Partial<StoredMessage>][],
): Line[] {
  return lines.map(([from, said, extra], index) => ({
    from,
    content: typeof said === 'string' ? contents.text(said) : said,
    minutes: ago + (lines.length - 1 - index) * 2,
    extra,
  }));
}

/** The ids are the same at every start, because apps store data by message id. */
export const seedMessageId = (one: Account, other: Account, place: number) =>
  `seed-${one.username}-${other.username}-${place}`;

/** Writes the initial history. It sends no events, which keeps long chats cheap. */
export class Scribe {
  private readonly threads: Threads;
  private readonly inboxes: Inboxes;

  constructor(private readonly world: World) {
    this.threads = threadsIn(world);
    this.inboxes = inboxesIn(world);
  }

  /** Writes a chat of two people. The last `unread` lines are unread for the first one. */
  between(one: Account, other: Account, lines: Iterable<Line>, unread = 0): Entry {
    const thread = this.threads.between(one.imUserId, other.imUserId);
    this.write(thread, (place) => seedMessageId(one, other, place), lines);
    thread.readTo
      .set(one.imUserId, thread.messages.length - unread)
      .set(other.imUserId, thread.messages.length);
    this.settle(this.inboxes.open(other, thread, one), 0);
    return this.settle(this.inboxes.open(one, thread, other), unread);
  }

  /** Writes a group chat. The last `unread` lines are unread for `reader`. */
  inGroup(groupId: string, members: Account[], lines: Iterable<Line>, reader: Account, unread = 0): Entry {
    const thread = this.threads.ofGroup(groupId);
    this.write(thread, (place) => `seed-${groupId}-${place}`, lines);
    for (const member of members) this.settle(this.inboxes.open(member, thread), 0);
    return this.settle(this.inboxes.open(reader, thread), unread);
  }

  private write(thread: Thread, idAt: (place: number) => string, lines: Iterable<Line>) {
    const now = Math.floor(this.world.now() / 1000);
    for (const { from, content, minutes, extra } of lines) {
      const place = thread.messages.length + 1;
      const time = now - Math.round(minutes * 60);
      this.threads.append(thread, {
        msgId: idAt(place),
        sender: from,
        random: place,
        clientTime: time,
        serverTime: time,
        content,
        cloudCustomData: '',
        atUserIds: [],
        needReadReceipt: !thread.groupId,
        excludedFromLast: false,
        excludedFromUnread: false,
        ...extra,
      });
    }
  }

  private settle(entry: Entry, unread: number): Entry {
    const { messages } = entry.thread;
    entry.heard = messages.length;
    entry.last = messages.at(-1);
    entry.isListed = true;
    entry.unread.clear();
    if (unread) for (const message of messages.slice(-unread)) entry.unread.set(message, 0);
    return entry;
  }
}

import type { Receipt } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../../accounts';
import { refuse } from '../../routes';
import type { World } from '../../world';
import type { ChatCalls } from '../calls';
import { gatewayIn } from '../gateway';
import { groupOf } from '../groups/groups';
import { memberFor } from '../groups/views';
import { chatGroups } from '../society';
import { type StoredMessage, threadsIn } from '../threads';
import { seenBy } from './history';

export const receiptReads: ChatCalls = {
  readReceipts: ({ world, me, texts }) =>
    seenBy(world, me, texts('ids')).map(({ message }) => receiptOf(world, message, '')),

  groupReadMembers({ world, me, text, int }) {
    const message = threadsIn(world).find(text('msgId')) ?? refuse('消息不存在', 10030);
    const group = groupOf(world, me, message.thread.groupId);
    const wantsReaders = int('filter') === 0;
    const isWanted = ({ imUserId }: Account) =>
      imUserId !== message.sender.imUserId && message.readers?.has(imUserId) === wantsReaders;
    const members = group.members().filter(isWanted);
    const start = int('nextSeq');
    const end = start + int('count', 50);
    const finished = end >= members.length;
    return {
      members: members.slice(start, end).map((member) => memberFor(world, me, group, member)),
      nextSeq: finished ? 0 : end,
      finished,
    };
  },
};

export const receiptChanges: ChatCalls = {
  sendReadReceipts: ({ world, me, texts }) =>
    confirmReading(
      world,
      me,
      seenBy(world, me, texts('ids')).map(({ message }) => message),
    ),
};

/** Tells the senders of these messages that somebody has read them. */
export function confirmReading(world: World, reader: Account, messages: StoredMessage[]) {
  const told = new Map<Account, StoredMessage[]>();
  for (const message of messages) {
    const sender = accountsIn(world).withImUserId(message.sender.imUserId);
    if (!markReadBy(message, reader) || !sender) continue;
    told.set(sender, [...(told.get(sender) ?? []), message]);
  }
  for (const [sender, read] of told) {
    const receipts = read.map((message) => receiptOf(world, message, reader.imUserId));
    const event = read[0]!.thread.groupId ? 'groupReceipts' : 'c2cReceipts';
    gatewayIn(world).tell(sender, [event, receipts]);
  }
}

/** In a one-to-one chat a receipt stands for all that was said before. False when it tells nothing new. */
function markReadBy(message: StoredMessage, { imUserId }: Account): boolean {
  const { thread, sender } = message;
  const isNew = !message.readers?.has(imUserId) && sender.imUserId !== imUserId;
  const covered = thread.groupId ? [message] : thread.messages.slice(0, message.seq).reverse();
  for (const earlier of covered) {
    if (earlier.sender.imUserId !== sender.imUserId) continue;
    if (earlier.readers?.has(imUserId)) break;
    earlier.readers ??= new Set();
    earlier.readers.add(imUserId);
  }
  return isNew;
}

function receiptOf(world: World, message: StoredMessage, userId: string): Receipt {
  const { thread, readers, sender, msgId } = message;
  const others = [...(chatGroups.find(world, thread.groupId)?.members() ?? [])].filter(
    ({ imUserId }) => imUserId !== sender.imUserId,
  );
  const readCount = thread.groupId
    ? others.filter(({ imUserId }) => readers?.has(imUserId)).length
    : (readers?.size ?? 0);
  return {
    userId,
    msgId,
    timestamp: Math.floor(world.now() / 1000),
    groupId: thread.groupId,
    readCount,
    unreadCount: thread.groupId ? others.length - readCount : 0,
  };
}

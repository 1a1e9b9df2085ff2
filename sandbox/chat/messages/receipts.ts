import type { Receipt } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../../accounts';
import { refuse } from '../../routes';
import type { World } from '../../world';
import type { ChatCalls } from '../calls';
import { gatewayIn } from '../gateway';
import { groupOf, groupsIn } from '../groups/groups';
import { memberFor } from '../groups/views';
import { isReadBy, markReadBy, type StoredMessage, threadsIn } from '../threads';
import { seenBy } from './history';

export const receiptReads: ChatCalls = {
  readReceipts: ({ world, me, texts }) =>
    seenBy(world, me, texts('ids')).map(({ message }) => receiptOf(world, message)),

  groupReadMembers({ world, me, text, int }) {
    const message = threadsIn(world).find(text('msgId')) ?? refuse('消息不存在', 10030);
    const group = groupOf(world, me, message.thread.groupId);
    const wantsReaders = int('filter') === 0;
    const isWanted = ({ imUserId }: Account) =>
      imUserId !== message.sender.imUserId && isReadBy(message, imUserId) === wantsReaders;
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

/** Sends read receipts to the senders who requested them. */
export function confirmReading(world: World, reader: Account, messages: StoredMessage[]) {
  const readBySender = new Map<Account, StoredMessage[]>();
  for (const message of messages.filter(({ needReadReceipt }) => needReadReceipt)) {
    const sender = accountsIn(world).withImUserId(message.sender.imUserId);
    if (!sender || sender === reader || isReadBy(message, reader.imUserId)) continue;
    markReadBy(message, reader.imUserId);
    readBySender.set(sender, [...(readBySender.get(sender) ?? []), message]);
  }
  for (const [sender, read] of readBySender) {
    const receipts = read.map((message) => receiptOf(world, message));
    const event = read[0]!.thread.groupId ? 'groupReceipts' : 'c2cReceipts';
    gatewayIn(world).tell(sender, [event, receipts]);
  }
}

function receiptOf(world: World, message: StoredMessage): Receipt {
  const { thread, sender, msgId } = message;
  const room = groupsIn(world).find(thread.groupId);
  const people = room ? room.members() : [...thread.entries].map(({ owner }) => owner);
  const others = people.filter(({ imUserId }) => imUserId !== sender.imUserId);
  const readCount = others.filter(({ imUserId }) => isReadBy(message, imUserId)).length;
  return { msgId, readCount, unreadCount: others.length - readCount };
}

import { randomInt, randomUUID } from 'node:crypto';
import type { ChatElem, ChatEvent, SendOptions } from '../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../accounts';
import { refuse } from '../routes';
import type { World } from '../world';
import type { Sender } from './calls';
import { gatewayIn } from './gateway';
import type { ChatGroup } from './groups/group';
import { groupsIn } from './groups/groups';
import { type Entry, inboxesIn, sees } from './inboxes';
import { type NewMessage, type StoredMessage, type Thread, threadsIn } from './threads';
import { conversationFor, messageFor } from './views';

/** The senders of platform messages. They have no account. */
export const platformSenders = {
  /** Sends notices about orders, reports and applications. */
  notices: { imUserId: 'tv_platform_notice', nickname: '平台通知', avatar: '' },
  /** Sends group messages without an acting member. */
  admin: { imUserId: 'tv_platform_admin', nickname: 'Tavrel', avatar: '' },
} satisfies Record<string, Sender>;

interface Post extends Omit<SendOptions, 'offlinePush' | 'priority'> {
  from: Sender;
  content: ChatElem;
  atUserIds?: string[];
  /** Only this person sees the message. They need not be a member. */
  onlyFor?: Account;
  msgId?: string;
  clientTime?: number;
}

/** A card or a signal: `{type: 'px_order_progress', ver: 1, data: {…}}` or a flat object. */
export const customContent = (payload: object, desc = ''): ChatElem => ({
  elemType: 2,
  elem: { data: JSON.stringify(payload), desc },
});

/**
 * Stores a message and delivers it to everyone in the conversation. Permissions are checked by `send`, not here.
 */
export function post(world: World, post: Post): StoredMessage {
  const threads = threadsIn(world);
  const { userId = '', groupId = '' } = post;
  const thread = groupId ? threads.ofGroup(groupId) : threads.between(post.from.imUserId, userId);
  const message = newMessage(world, post);
  const room = groupId ? (groupsIn(world).find(groupId) ?? refuse('群聊不存在或已解散', 10010)) : undefined;
  const entries = room
    ? entriesInGroup(world, room, thread, post.onlyFor)
    : entriesBetween(world, thread, post.from, userId);
  if (post.onlineOnly || room?.groupType === 'AVChatRoom') {
    // The time of the sender's phone could keep the message below all later ones.
    const passing = { ...message, thread, seq: 0, serverTime: Math.floor(world.now() / 1000) };
    deliverSignal(world, entries, passing);
    return passing;
  }
  const stored = threads.append(thread, message);
  for (const entry of entries) deliver(world, entry, stored);
  threads.onNew(stored);
  return stored;
}

function newMessage(world: World, post: Post): NewMessage {
  return {
    msgId: post.msgId ?? randomUUID(),
    sender: post.from,
    random: randomInt(2 ** 31),
    clientTime: post.clientTime ?? Math.floor(world.now() / 1000),
    content: post.content,
    cloudCustomData: post.cloudCustomData ?? '',
    atUserIds: post.atUserIds ?? [],
    needReadReceipt: post.needReadReceipt ?? !post.groupId,
    excludedFromLast: post.excludedFromLast ?? false,
    excludedFromUnread: post.excludedFromUnread ?? false,
    onlyFor: post.onlyFor,
  };
}

/** Each person has an entry for the other one. Platform senders have none. */
function entriesBetween(world: World, thread: Thread, from: Sender, userId: string): Entry[] {
  const accounts = accountsIn(world);
  const receiver = accounts.withImUserId(userId);
  const sender = accounts.withImUserId(from.imUserId);
  const to = receiver ?? Object.values(platformSenders).find(({ imUserId }) => imUserId === userId);
  if (!to) refuse('对方账号无效或不存在', 20003);
  const inboxes = inboxesIn(world);
  const entries = new Set<Entry>();
  if (sender) entries.add(inboxes.open(sender, thread, to));
  if (receiver) entries.add(inboxes.open(receiver, thread, from));
  return [...entries];
}

function entriesInGroup(world: World, room: ChatGroup, thread: Thread, onlyFor?: Account): Entry[] {
  const inboxes = inboxesIn(world);
  if (!onlyFor) return room.members().map((member) => inboxes.open(member, thread));
  const entry = inboxes.open(onlyFor, thread);
  // Messages from before joining or after leaving stay hidden.
  if (!room.has(onlyFor)) for (const missed of thread.messages.slice(entry.heard)) entry.deleted.add(missed);
  return [entry];
}

/** Delivers a stored message to one recipient, with the updated conversation. */
function deliver(world: World, entry: Entry, message: StoredMessage) {
  entry.heard = message.seq;
  const { owner } = entry;
  if (message.onlyFor && message.onlyFor !== owner) return;
  const gateway = gatewayIn(world);
  const isNew = !entry.isListed;
  entry.isListed = true;
  if (!message.excludedFromLast) entry.last = message;
  const counts = message.sender.imUserId !== owner.imUserId && !message.excludedFromUnread;
  if (counts) entry.unread.set(message, gateway.lastOf(owner) + (gateway.isKnown(owner) ? 1 : 0));
  if (!gateway.isKnown(owner)) return;
  gateway.tell(
    owner,
    ['newMessage', messageFor(world, entry, message)],
    [isNew ? 'added' : 'changed', [conversationFor(world, entry)]],
    ...(counts ? [totalUnread(world, owner)] : []),
  );
}

/** Recalls a message for everyone. */
export function recall(world: World, message: StoredMessage, revoker: Sender) {
  message.revoker = revoker;
  for (const entry of message.thread.entries) {
    if (!sees(entry, message)) continue;
    const wasUnread = entry.unread.delete(message);
    gatewayIn(world).tell(
      entry.owner,
      ['modified', messageFor(world, entry, message)],
      ['revoked', message.msgId],
      ['changed', [conversationFor(world, entry)]],
      ...(wasUnread ? [totalUnread(world, entry.owner)] : []),
    );
  }
}

export const totalUnread = (world: World, owner: Account): ChatEvent => [
  'totalUnreadChanged',
  inboxesIn(world).unreadOf(owner),
];

/** Delivers signals without storing them. Those in groups are logged, so that a short break does not lose them. */
function deliverSignal(world: World, entries: Entry[], message: StoredMessage) {
  const gateway = gatewayIn(world);
  for (const entry of entries) {
    if (entry.owner.imUserId === message.sender.imUserId) continue;
    const event: ChatEvent = ['newMessage', messageFor(world, entry, message)];
    if (message.thread.groupId) gateway.tell(entry.owner, event);
    else gateway.whisper(entry.owner, event);
  }
}

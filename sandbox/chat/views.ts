/*
 * Turns stored messages and inbox entries into the records a client receives. A stored message is
 * shared by everyone in the thread, so whatever depends on the viewer, such as remarks, read state
 * and mentions, is worked out here from the entry and its owner. `conversationFor` uses
 * `messageFor` for its last message. Nothing is written back to the entry or the thread.
 */
import {
  atEveryone,
  type Conversation,
  type Message,
  messageStates,
} from '../../src/platform/chat_sdk/records';
import { accountsIn } from '../accounts';
import { relationsIn } from '../follows/relations';
import type { World } from '../world';
import type { Sender } from './calls';
import { groupsIn } from './groups/groups';
import { type Entry, lastTimeOf } from './inboxes';
import { isReadBy, type StoredMessage } from './threads';

/** The remark that the owner of a conversation has set for the sender. */
function remarkFor(world: World, { owner }: Entry, { imUserId }: Sender): string {
  // The owner's own messages and senders without an account get an empty remark.
  const other = imUserId !== owner.imUserId && accountsIn(world).withImUserId(imUserId);
  return other ? relationsIn(world).remarkFor(owner, other) : '';
}

/** A message as the owner of a conversation sees it. */
export function messageFor(world: World, entry: Entry, message: StoredMessage): Message {
  const { sender, thread, revoker, seq } = message;
  const { owner, peer } = entry;
  const isSelf = sender.imUserId === owner.imUserId;
  const account = accountsIn(world).withImUserId(sender.imUserId);
  const room = thread.groupId ? groupsIn(world).find(thread.groupId) : undefined;
  // Only the owner's own messages can count as read by the peer. Without a peer, as in groups,
  // this stays false. With the peer's `readTo` at 4, message 4 is read and message 5 is not.
  const isPeerRead = isSelf && peer !== undefined && isReadBy(message, peer.imUserId);
  // Revoking changes just the status and the revoker fields; the content is still sent along.
  const status = revoker ? messageStates.revoked : messageStates.sent;
  return {
    msgId: message.msgId,
    conversationId: entry.id,
    userId: peer?.imUserId ?? '',
    groupId: thread.groupId,
    sender: sender.imUserId,
    nickname: sender.nickname,
    friendRemark: remarkFor(world, entry, sender),
    nameCard: (account && room?.nameCardOf(account)) || '',
    // Platform senders have no account.
    faceUrl: account ? sender.avatar : world.picture('badges/platform.webp'),
    seq: String(seq),
    random: message.random,
    serverTime: message.serverTime,
    clientTime: message.clientTime,
    status,
    uiStatus: status,
    isSelf,
    isRead: isSelf ? isPeerRead : !entry.unread.has(message),
    isPeerRead,
    needReadReceipt: message.needReadReceipt,
    localCustomData: '',
    cloudCustomData: message.cloudCustomData,
    revokerId: revoker?.imUserId ?? '',
    revokerName: revoker?.nickname ?? '',
    atUserIds: [...message.atUserIds],
    excludedFromLast: message.excludedFromLast,
    excludedFromUnread: message.excludedFromUnread,
    progress: 100,
    ...message.content,
  };
}

export function conversationFor(world: World, entry: Entry): Conversation {
  const { peer, thread, last } = entry;
  // If the group can't be found, its name, type and picture fall back to empty strings.
  const room = thread.groupId ? groupsIn(world).find(thread.groupId) : undefined;
  return {
    id: entry.id,
    type: peer ? 1 : 2,
    userId: peer?.imUserId ?? '',
    groupId: thread.groupId,
    groupType: room?.groupType ?? '',
    showName: peer ? remarkFor(world, entry, peer) || peer.nickname : (room?.name ?? ''),
    faceUrl: peer?.avatar ?? room?.faceUrl ?? '',
    unreadCount: entry.unread.size,
    isListed: entry.isListed,
    isPinned: entry.isPinned,
    receiveOption: entry.receiveOption,
    lastMessage: last && messageFor(world, entry, last),
    lastMessageTime: lastTimeOf(entry),
    draftText: entry.draft,
    atRecords: [...entry.unread.keys()].flatMap((message) => mentionIn(message, entry.owner.imUserId)),
  };
}

/**
 * The type is a sum: 1 for a mention of the owner, 2 for everyone, 3 for both. Without a mention
 * the array is empty, and `flatMap` leaves no trace of it in the conversation.
 */
function mentionIn({ atUserIds, seq }: StoredMessage, me: string): Conversation['atRecords'] {
  const type = (atUserIds.includes(me) ? 1 : 0) + (atUserIds.includes(atEveryone) ? 2 : 0);
  return type ? [{ seq: String(seq), type: type as 1 | 2 | 3 }] : [];
}

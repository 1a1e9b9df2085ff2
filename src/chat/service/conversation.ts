import type { Conversation } from '@/platform/chat_sdk/records';

export type ImConversationType = 'c2c' | 'group';

/** Unread mentions in a group. */
export type ImConversationMention = 'none' | 'atMe' | 'atAll' | 'atMeAndAll';

/** One chat as the list of chats shows it. */
export interface ChatConversation {
  /** "c2c_" and the other one's chat user id, or "group_" and the group's id. */
  id: string;
  type: ImConversationType;
  /** The chat user id or group id alone. */
  targetId: string;
  /** "Work", "Community" or "AVChatRoom", "" for a one-to-one chat. */
  groupType: string;
  name: string;
  avatar: string | undefined;
  unreadCount: number;
  isPinned: boolean;
  doNotDisturb: boolean;
  lastTime: Date | undefined;
  /** What was said last, in one line. */
  preview: string;
  /** As it was typed. */
  draft: string | undefined;
  mention: ImConversationMention;
  /** Where the unread mentions stand. */
  mentions: readonly { seq: string; type: number }[];
  lastIsSelf: boolean;
  lastStatus: 'sending' | 'sent' | 'failed' | 'revoked' | undefined;
  lastIsRead: boolean;
}

export interface ConversationTarget {
  type: ImConversationType;
  targetId: string;
}

const CONVERSATION_ID = /^(c2c|group)_([A-Za-z0-9][A-Za-z0-9_.@:+-]{0,127})$/;

/** Whom or which group an id names; nothing when it is none. */
export function parseConversationId(id: string): ConversationTarget | undefined {
  const [, type, targetId] = CONVERSATION_ID.exec(id.trim()) ?? [];
  return type && targetId ? { type: type as ImConversationType, targetId } : undefined;
}

export const conversationIdOf = ({ type, targetId }: ConversationTarget) => `${type}_${targetId}`;

/** A chat that the chat service has not heard of, because nothing was said in it yet. */
export const placeholderConversation = (
  target: ConversationTarget,
  name = '',
  avatar?: string,
): ChatConversation => ({
  ...target,
  id: conversationIdOf(target),
  groupType: '',
  name: name.trim() || fallbackName(target.type),
  avatar,
  unreadCount: 0,
  isPinned: false,
  doNotDisturb: false,
  lastTime: undefined,
  preview: '',
  draft: undefined,
  mention: 'none',
  mentions: [],
  lastIsSelf: false,
  lastStatus: undefined,
  lastIsRead: false,
});

export function toChatConversation(conversation: Conversation): ChatConversation {
  const { id, userId, groupId, showName, lastMessage, atRecords } = conversation;
  const type = conversation.type === 2 ? 'group' : 'c2c';
  const name = showName.trim();
  return {
    id,
    type,
    targetId: groupId || userId,
    groupType: conversation.groupType,
    name: [userId, groupId].includes(name) ? fallbackName(type) : name || fallbackName(type),
    avatar: conversation.faceUrl.trim() || undefined,
    unreadCount: conversation.unreadCount,
    isPinned: conversation.isPinned,
    doNotDisturb: conversation.receiveOption !== 0,
    lastTime: lastMessage && new Date(lastMessage.serverTime * 1000),
    preview: lastMessage?.elemType === 1 ? lastMessage.elem.text : '',
    draft: conversation.draftText.trim() || undefined,
    mention: mentionIn(atRecords),
    mentions: atRecords.filter(({ seq }) => seq),
    lastIsSelf: lastMessage?.isSelf ?? false,
    lastStatus: lastMessage && 'sent',
    lastIsRead: lastMessage?.isRead ?? false,
  };
}

const fallbackName = (type: ImConversationType) => (type === 'group' ? '群聊' : '用户');

function mentionIn(records: Conversation['atRecords']): ImConversationMention {
  const isMe = records.some(({ type }) => type !== 2);
  const isAll = records.some(({ type }) => type !== 1);
  if (isMe && isAll) return 'atMeAndAll';
  if (isMe) return 'atMe';
  return isAll ? 'atAll' : 'none';
}

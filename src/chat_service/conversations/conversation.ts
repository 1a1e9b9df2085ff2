import { textOf } from '@/core/values/readers';
import type { Conversation } from '@/platform/chat_sdk/records';
import type { ChatMessage, ImMessageSendState } from '../messages/chat_message';
import { pickDisplayName } from '../messages/display_name';
import { previewText } from '../messages/summaries';

type ImConversationType = 'c2c' | 'group';

/** Unread mentions in a group. */
export type ImConversationMention = 'none' | 'atMe' | 'atAll' | 'atMeAndAll';

/** The newest message as shown in the conversation list. */
interface LastMessage {
  lastId: string;
  lastTime: Date | undefined;
  /** One line of text. */
  preview: string;
  lastIsSelf: boolean;
  lastStatus: ImMessageSendState | undefined;
  /** For own messages: whether the other person has read it. */
  lastIsRead: boolean;
}

/** An entry of the conversation list. */
export interface ChatConversation extends LastMessage {
  /** "c2c_" and the chat user id of the other person, or "group_" and the group id. */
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
  /** Exactly as typed, if written on this device. */
  draft: string | undefined;
  mention: ImConversationMention;
  /** The unread mentions, with the sequence numbers of their messages. */
  mentions: readonly { seq: number; type: number }[];
}

export interface ConversationTarget {
  type: ImConversationType;
  targetId: string;
}

const CONVERSATION_ID = /^(c2c|group)_([A-Za-z0-9][A-Za-z0-9_.@:+-]{0,127})$/;

/** Undefined for an invalid id. */
export function parseConversationId(id: string): ConversationTarget | undefined {
  const [, type, targetId] = CONVERSATION_ID.exec(id.trim()) ?? [];
  return type && targetId ? { type: type as ImConversationType, targetId } : undefined;
}

export const conversationIdOf = ({ type, targetId }: ConversationTarget) => `${type}_${targetId}`;

/** A chat without messages, which the chat service does not know yet. */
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
  draft: undefined,
  mention: 'none',
  mentions: [],
  ...lastMessageOf(undefined),
});

/** `last` is the newest message. */
export function toChatConversation(conversation: Conversation, last?: ChatMessage): ChatConversation {
  const { id, userId, groupId, showName, atRecords, lastMessageTime } = conversation;
  const type = conversation.type === 2 ? 'group' : 'c2c';
  return {
    id,
    type,
    targetId: groupId || userId,
    groupType: conversation.groupType,
    name: pickDisplayName([showName], fallbackName(type), [userId, groupId]),
    avatar: textOf(conversation.faceUrl) || undefined,
    unreadCount: conversation.unreadCount,
    isPinned: conversation.isPinned,
    doNotDisturb: conversation.receiveOption !== 0,
    draft: conversation.draftText.trim() || undefined,
    mention: mentionIn(atRecords),
    mentions: atRecords.map(({ seq, type }) => ({ seq: Number(seq), type })).filter(({ seq }) => seq),
    ...lastMessageOf(last),
    lastTime: last?.time ?? (lastMessageTime ? new Date(lastMessageTime * 1000) : undefined),
  };
}

export const lastMessageOf = (message: ChatMessage | undefined): LastMessage => ({
  lastId: message?.id ?? '',
  lastTime: message?.time,
  preview: message && !message.isHidden ? previewText(message) : '',
  lastIsSelf: message?.isSelf ?? false,
  lastStatus: message?.status,
  lastIsRead: message?.isRead ?? false,
});

const fallbackName = (type: ImConversationType) => (type === 'group' ? '群聊' : '用户');

function mentionIn(records: Conversation['atRecords']): ImConversationMention {
  const isMe = records.some(({ type }) => type !== 2);
  const isAll = records.some(({ type }) => type !== 1);
  if (isMe && isAll) return 'atMeAndAll';
  if (isMe) return 'atMe';
  return isAll ? 'atAll' : 'none';
}

import { textOf } from '@/core/values/readers';
import type { Conversation } from '@/platform/chat_sdk/records';
import type { ChatMessage, ImMessageSendState } from '../messages/chat_message';
import { pickDisplayName } from '../messages/display_name';
import { previewText } from '../messages/summaries';

export type ImConversationType = 'c2c' | 'group';

/** Unread mentions in a group. */
export type ImConversationMention = 'none' | 'atMe' | 'atAll' | 'atMeAndAll';

/** What a conversation shows of its newest message. */
interface LastMessage {
  lastId: string;
  lastTime: Date | undefined;
  /** What was said last, in one line. */
  preview: string;
  lastIsSelf: boolean;
  lastStatus: ImMessageSendState | undefined;
  /** Of an own message: whether the other one has read it. */
  lastIsRead: boolean;
}

/** One chat as the list of chats shows it. */
export interface ChatConversation extends LastMessage {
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
  /** As it was typed. */
  draft: string | undefined;
  mention: ImConversationMention;
  /** Where the unread mentions stand. */
  mentions: readonly { seq: string; type: number }[];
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
  draft: undefined,
  mention: 'none',
  mentions: [],
  ...lastMessageOf(undefined),
});

/** `last` is the newest message, which the chat service tells along with the conversation. */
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
    mentions: atRecords.filter(({ seq }) => seq),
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

import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { conversationIdOf } from './conversations/conversation';

/** What is known of a person or group before the chat has told it. */
interface KnownLook {
  name?: string;
  avatar?: string;
}

export interface ChatPageParams extends KnownLook {
  conversationId: string;
  /** The message to begin at; otherwise the chat begins at its end. */
  messageId?: string;
}

export interface SendTargetQuestion {
  title: string;
  /** The chat where the user is. */
  excludedConversationId?: string;
}

export const openChatPage = (params: ChatPageParams) => push(pages.chat, params);

export const openOneToOneChat = (imUserId: string, known: KnownLook = {}) =>
  openChatPage({ ...known, conversationId: conversationIdOf({ type: 'c2c', targetId: imUserId }) });

export const openGroupChat = (groupId: string, known: KnownLook = {}) =>
  openChatPage({ ...known, conversationId: conversationIdOf({ type: 'group', targetId: groupId }) });

/** Lets the user choose the chat that something is sent to. Whoever asks sends it. */
export const pickSendTarget = (question: SendTargetQuestion) => push(pages.sendTarget, question);

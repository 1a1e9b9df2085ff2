import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { conversationIdOf } from './conversations/conversation';

/** What is known about the person or group before the chat is loaded. */
interface KnownLook {
  name?: string;
  avatar?: string;
}

export interface ChatPageParams extends KnownLook {
  conversationId: string;
  /** The message to scroll to. Defaults to the newest one. */
  messageId?: string;
}

export interface SendTargetQuestion {
  title: string;
  /** The chat that is open. */
  excludedConversationId?: string;
}

export const openChatPage = (params: ChatPageParams) => push(pages.chat, params);

export const openOneToOneChat = (imUserId: string, known: KnownLook = {}) =>
  openChatPage({ ...known, conversationId: conversationIdOf({ type: 'c2c', targetId: imUserId }) });

export const openGroupChat = (groupId: string, known: KnownLook = {}) =>
  openChatPage({ ...known, conversationId: conversationIdOf({ type: 'group', targetId: groupId }) });

/** Lets the user choose a chat to send something to. The caller sends it. */
export const pickSendTarget = (question: SendTargetQuestion) => push(pages.sendTarget, question);

import { callApi } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { ChatOperationError, checkSdkResult } from '../chat_errors';
import { sdkTarget } from '../chat_service';
import { messageChanges } from '../message_news';
import { outbox } from '../sending/outbox';
import type { ChatConversation } from './conversation';
import { conversationStore } from './conversation_store';

/*
 * What can be done with a conversation as a whole. The list follows at once; the chat service tells the user's
 * other devices.
 */

const scope = new SessionScope(() => {});

export async function setConversationMuted(conversation: ChatConversation, muted: boolean) {
  const { id, type, targetId } = conversation;
  const target = type === 'group' ? { groupId: targetId } : { userIds: [targetId] };
  checkSdkResult(await chatSdk.setReceiveOption(target, muted ? 2 : 0), '设置消息免打扰');
  conversationStore.set(conversation, { doNotDisturb: muted });
  reportMute(id);
}

export async function setConversationPinned(conversation: ChatConversation, pinned: boolean) {
  checkSdkResult(await chatSdk.pin(conversation.id, pinned), '设置会话置顶');
  conversationStore.set(conversation, { isPinned: pinned });
}

/** The messages stay, and the conversation returns with the next one. What was not sent yet is deleted. */
export async function deleteConversation({ id }: Pick<ChatConversation, 'id'>) {
  outbox.clear(id);
  const [result] = checkSdkResult(await chatSdk.deleteConversations([id]), '删除会话');
  if (result?.code !== 0) {
    throw new ChatOperationError('删除会话', result?.code ?? -1, result?.desc || '删除会话失败');
  }
  conversationStore.remove([id]);
}

/** The conversation stays in the list, but empty. What was not sent yet is deleted too. */
export async function clearConversationHistory(conversation: ChatConversation) {
  outbox.clear(conversation.id);
  checkSdkResult(await chatSdk.clearHistory(sdkTarget(conversation)), '清空聊天记录');
  messageChanges.tell();
  await conversationStore.refresh(conversation.id).catch(() => undefined);
}

/** The backend sends no pushes for a muted conversation. What it did not hear is told again. */
function reportMute(conversationId: string) {
  const tell = () => {
    const muted = !!conversationStore.conversationById(conversationId)?.doNotDisturb;
    return callApi('PUT', '/app/user/notification/conversation', '设置消息免打扰', {
      body: { conversationId, muted, muteForever: muted },
    });
  };
  scope.reload(`mute:${conversationId}`, tell, () => {}).catch(() => undefined);
}

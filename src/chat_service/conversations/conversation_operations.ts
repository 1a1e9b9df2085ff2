import { callApi } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { ChatOperationError, checkSdkResult } from '../chat_errors';
import { sdkTarget } from '../chat_service';
import { historyChanges } from '../message_news';
import { outbox } from '../sending/outbox';
import type { ChatConversation } from './conversation';
import { conversationStore } from './conversation_store';

/* Changes of whole conversations. `conversation_commands` adds the dialogs and toasts. */

/** The last choice for each conversation, also for deleted ones whose mute is still to be reported. */
const mutes = new Map<string, boolean>();
const scope = new SessionScope(() => mutes.clear());

export async function setConversationMuted(conversation: ChatConversation, muted: boolean) {
  const { id, type, targetId } = conversation;
  const target = type === 'group' ? { groupId: targetId } : { userIds: [targetId] };
  checkSdkResult(await chatSdk.setReceiveOption(target, muted ? 2 : 0), '设置消息免打扰');
  conversationStore.set(conversation, { doNotDisturb: muted });
  mutes.set(id, muted);
  reportMute(id);
}

export async function setConversationPinned(conversation: ChatConversation, pinned: boolean) {
  checkSdkResult(await chatSdk.pin(conversation.id, pinned), '设置会话置顶');
  conversationStore.set(conversation, { isPinned: pinned });
}

/**
 * Removes the conversation from the list until the next message, which may have arrived unseen already. The
 * history stays, unsent messages are deleted. `seen` is the newest event when the user was asked.
 */
export async function deleteConversation({ id }: Pick<ChatConversation, 'id'>, seen?: number) {
  outbox.clear(id);
  const [result] = checkSdkResult(await chatSdk.deleteConversations([id], seen), '删除会话');
  if (result?.code !== 0) {
    throw new ChatOperationError('删除会话', result?.code ?? -1, result?.desc || '删除会话失败');
  }
}

/** Deletes the history and the unsent messages, except for messages that arrived after the event `seen`. */
export async function clearConversationHistory(conversation: ChatConversation, seen?: number) {
  outbox.clear(conversation.id);
  checkSdkResult(await chatSdk.clearHistory(sdkTarget(conversation), seen), '清空聊天记录');
  historyChanges.send(conversation.id);
  await conversationStore.refresh(conversation.id).catch(() => undefined);
}

/** The backend sends no pushes for a muted conversation. Failed reports are repeated. */
function reportMute(conversationId: string) {
  const tell = () => {
    const muted = mutes.get(conversationId)!;
    return callApi('PUT', '/app/user/notification/conversation', '设置消息免打扰', {
      ifLost: 'fail',
      body: { conversationId, muted, muteForever: muted },
    });
  };
  scope.reload(`mute:${conversationId}`, tell, () => {}).catch(() => undefined);
}

import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ChatConversation } from './conversation';
import {
  clearConversationHistory,
  setConversationMuted,
  setConversationPinned,
} from './conversation_operations';

/** The `isBusy` key for changes of chat settings, which run one at a time. */
export const CHANGING_CHAT = 'conversation';

export const pinConversation = (scope: ScreenScope, conversation: ChatConversation, isPinned: boolean) =>
  scope.act(CHANGING_CHAT, () => setConversationPinned(conversation, isPinned), {
    done: isPinned ? '已置顶会话' : '已取消置顶',
  });

export const muteConversation = (scope: ScreenScope, conversation: ChatConversation, isMuted: boolean) =>
  scope.act(CHANGING_CHAT, () => setConversationMuted(conversation, isMuted), {
    done: isMuted ? '已开启消息免打扰' : '已关闭消息免打扰',
  });

/** Asks first. Messages that arrive while the dialog is open are kept. `key` is for `isBusy`. */
export async function clearConversation(
  scope: ScreenScope,
  conversation: ChatConversation,
  question: string,
  key = CHANGING_CHAT,
) {
  const seen = chatSdk.newestEvent();
  const isSure = await showConfirmDialog({
    title: '清空聊天记录',
    message: question,
    confirmLabel: '清空',
    danger: true,
  });
  if (!isSure) return;
  await scope.act(key, () => clearConversationHistory(conversation, seen), { done: '聊天记录已清空' });
}

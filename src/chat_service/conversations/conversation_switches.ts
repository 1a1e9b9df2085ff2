import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ChatConversation } from './conversation';
import { setConversationMuted, setConversationPinned } from './conversation_operations';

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

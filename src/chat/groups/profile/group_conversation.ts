import type { ChatConversation } from '@/chat/service/conversations/conversation';
import { conversationIdOf } from '@/chat/service/conversations/conversation';
import {
  clearConversationHistory,
  setConversationMuted,
  setConversationPinned,
} from '@/chat/service/conversations/conversation_operations';
import { conversationStore } from '@/chat/service/conversations/conversation_store';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** What a member sets for himself in the chat of a group. */
export class GroupConversation {
  constructor(
    private readonly scope: ScreenScope,
    private readonly groupId: string,
  ) {}

  /** None before anything was said in the group. */
  get shown(): ChatConversation | undefined {
    return conversationStore.conversationById(conversationIdOf({ type: 'group', targetId: this.groupId }));
  }

  get isChanging() {
    return this.scope.isBusy('conversation');
  }

  togglePin = (conversation: ChatConversation) =>
    this.change(
      () => setConversationPinned(conversation, !conversation.isPinned),
      conversation.isPinned ? '已取消置顶' : '已置顶会话',
    );

  toggleMute = (conversation: ChatConversation) =>
    this.change(
      () => setConversationMuted(conversation, !conversation.doNotDisturb),
      conversation.doNotDisturb ? '已关闭消息免打扰' : '已开启消息免打扰',
    );

  clear = async (conversation: ChatConversation) => {
    const isSure = await showConfirmDialog({
      title: '清空聊天记录',
      message: '只清空本机的本群聊天记录，其他成员不受影响。',
      confirmLabel: '清空',
      danger: true,
    });
    if (isSure) await this.change(() => clearConversationHistory(conversation), '聊天记录已清空');
  };

  private change = (action: () => Promise<unknown>, done: string) =>
    this.scope.act('conversation', action, { done });
}

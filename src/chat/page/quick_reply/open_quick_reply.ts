import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { page, push } from '@/ui_kit/navigation';

const quickReply = page(() => import('./quick_reply_sheet').then((m) => m.QuickReplySheet), 'sheet');

/** Opens the quick reply sheet, and resolves when it has closed. */
export const openQuickReply = (conversation: ChatConversation) => push(quickReply, { conversation });

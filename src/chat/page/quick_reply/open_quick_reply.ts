import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { page, push } from '@/ui_kit/navigation';

const quickReply = page(() => import('./quick_reply_sheet').then((m) => m.QuickReplySheet), 'sheet');

/** Lets the user answer in a sheet over whatever is open. Fulfilled once that has closed. */
export const openQuickReply = (conversation: ChatConversation) => push(quickReply, { conversation });

import { pages } from '@/app/navigation/pages';
import { openOneToOneChat } from '@/chat_service/open_chat';
import { push } from '@/ui_kit/navigation';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { isAwaitingReception, type OrderQuote } from '../order_quote';

/** Opens the chat with the buyer's staff member, or the consultation while none is assigned. */
export function contactOrderStaff(quote: OrderQuote): Promise<void> {
  const { id, issuerImUserId, issuerName, issuerAvatar } = quote;
  if (!issuerImUserId) {
    showSuccessToast('已为你联系客服，请稍候');
    return push(pages.consultDetail, { quoteId: id });
  }
  if (isAwaitingReception(quote)) showSuccessToast('已为你接通订单客服，客服接待后会在这里回复你');
  return openOneToOneChat(issuerImUserId, { name: issuerName || '订单客服', avatar: issuerAvatar });
}

export async function openChatWithBuyer({ buyerImUserId, buyerName, buyerAvatar }: OrderQuote) {
  if (!buyerImUserId) return showWarningToast('暂时无法打开与买家的会话，请稍后再试');
  await openOneToOneChat(buyerImUserId, { name: buyerName || '买家', avatar: buyerAvatar });
}

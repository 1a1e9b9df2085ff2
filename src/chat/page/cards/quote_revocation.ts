import { platformNoticeService } from '@/chat_service/notice_service';
import { cancelQuote } from '@/orders/quotes/quotes_api';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { ScreenScope } from '@/ui_kit/screen_model';

/** Lives as long as the app: the card may leave the screen while its question is open, and a yes still counts. */
const scope = new ScreenScope();

export const isRevoking = (quoteId: string) => scope.isBusy(quoteId);

/** Lets somebody take back an offer from its card in the chat. */
export async function revokeQuote(quoteId: string) {
  const isSure = await showConfirmDialog({
    title: '撤回这一单？',
    message: '撤回后对方无法再支付这一单，可以重新发送。',
    confirmLabel: '撤回',
    cancelLabel: '再想想',
    danger: true,
  });
  if (!isSure) return;
  await scope.act(quoteId, () => cancelQuote(quoteId), { done: '已撤回' });
  // Updates counts and cards. After a refusal too: the offer has moved on.
  platformNoticeService.bumpNoticeChanges();
}

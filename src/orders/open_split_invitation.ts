import { pages } from '@/app/navigation/pages';
import { pushWhenReady } from '@/ui_kit/navigation';
import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { fetchServiceOrder, isOrderGone } from './orders_api';

/** Opens the order of a share invitation, unless the invitation has ended. */
export function openSplitInvitation(orderId: string) {
  return pushWhenReady(pages.serviceOrder, async () => {
    try {
      return { orderId, known: await fetchServiceOrder(orderId) };
    } catch (error) {
      if (isOrderGone(error)) {
        showWarningToast('这份邀请已失效，可能已被主接单人收回、超时或订单已变化');
      } else showErrorToast(error);
      return undefined;
    }
  });
}

import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { openOrderIfAllowed } from './open_service_order';
import { isOrderGone } from './orders_api';

/** Opens the order of a share invitation, unless the invitation has ended. */
export const openSplitInvitation = (orderId: string) =>
  openOrderIfAllowed(orderId).catch((error) => {
    if (isOrderGone(error)) showWarningToast('这份邀请已失效，可能已被主接单人收回、超时或订单已变化');
    else showErrorToast(error);
  });

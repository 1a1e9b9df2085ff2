import { pages } from '@/app/navigation/pages';
import { push, whenReady } from '@/ui_kit/navigation';
import { fetchServiceOrder } from './orders_api';
import type { ServiceOrder } from './service_order';

/** Opens a loaded order in the view that fits the viewer. */
export const openServiceOrder = (order: ServiceOrder): Promise<void> =>
  order.viewerRole === 'ORDER_SERVICE'
    ? push(pages.staffOrder, { orderId: order.id })
    : push(pages.serviceOrder, { orderId: order.id, known: order });

/**
 * For users who may not be allowed to see the order: loads it first, and throws if that fails. Otherwise push
 * `pages.serviceOrder`.
 */
export const openOrderIfAllowed = (orderId: string) =>
  whenReady(() => fetchServiceOrder(orderId), openServiceOrder);

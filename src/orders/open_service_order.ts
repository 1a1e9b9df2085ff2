import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import type { ServiceOrder } from './service_order';

/** Opens a loaded order in the view that fits the viewer. With only an id, use `pages.serviceOrder`. */
export const openServiceOrder = (order: ServiceOrder): Promise<void> =>
  order.viewerRole === 'ORDER_SERVICE'
    ? push(pages.staffOrder, { orderId: order.id })
    : push(pages.serviceOrder, { orderId: order.id, known: order });

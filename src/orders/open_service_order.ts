import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import type { ServiceOrder } from './service_order';

/** Opens an order that is known already, in the view of whoever looks at it. With an id alone `pages.serviceOrder` finds out. */
export const openServiceOrder = (order: ServiceOrder): Promise<void> =>
  order.viewerRole === 'ORDER_SERVICE'
    ? push(pages.staffOrder, { orderId: order.id })
    : push(pages.serviceOrder, { orderId: order.id, known: order });

import { isEndedStatus, type OrderSide } from '../order_status';
import { isExternalOrder, type ServiceOrder } from '../service_order';
import { orderSideOf } from './order_guidance';

const sourcesWithGroup = ['HOME_DISPATCH', 'HOME_CUSTOM', 'CS_ENTRY', 'EXTERNAL_CHANNEL'];

/** These orders have, or will have, a chat group of buyer, providers and customer service. Others use a private chat. */
export const hasOrderGroup = ({ orderSource, groupChatId }: ServiceOrder): boolean =>
  sourcesWithGroup.includes(orderSource) || groupChatId !== '';

/** The buyer of an external order joins its group on request. */
export const needsGroupJoin = (order: ServiceOrder, side: OrderSide) =>
  side === 'buyer' && isExternalOrder(order) && order.providerUserId !== '' && !isEndedStatus(order.status);

/** The label of the group button. Undefined once the group has ended. */
export function groupButtonLabel(order: ServiceOrder): string | undefined {
  if (!hasOrderGroup(order) || isEndedStatus(order.status)) return undefined;
  if (!order.groupChatId) return '加入订单群';
  const other = orderSideOf(order) === 'provider' ? '老板' : '大神';
  return order.csStaffName ? `进入订单群（订单客服 · ${other} · 你）` : '进入订单群';
}

import { isEndedStatus, type OrderSide } from '../order_status';
import type { ServiceOrder } from '../service_order';
import { orderSideOf } from './order_guidance';

const sourcesWithGroup = ['HOME_DISPATCH', 'HOME_CUSTOM', 'CS_ENTRY', 'EXTERNAL_CHANNEL'];

/** Buyer, providers and customer service talk in a group of their own, or will. Other orders have a private chat. */
export const hasOrderGroup = ({ orderSource, groupChatId }: ServiceOrder): boolean =>
  sourcesWithGroup.includes(orderSource) || groupChatId !== '';

/** The buyer of an order from outside comes into its group only when he asks. */
export const needsGroupJoin = ({ orderSource, providerUserId, status }: ServiceOrder, side: OrderSide) =>
  side === 'buyer' && orderSource === 'EXTERNAL_CHANNEL' && providerUserId !== '' && !isEndedStatus(status);

/** The button that leads into the group; none once the group has ended. */
export function groupButtonLabel(order: ServiceOrder): string | undefined {
  if (!hasOrderGroup(order) || isEndedStatus(order.status)) return undefined;
  if (!order.groupChatId) return '加入订单群';
  const other = orderSideOf(order) === 'provider' ? '老板' : '大神';
  return order.csStaffName ? `进入订单群（订单客服 · ${other} · 你）` : '进入订单群';
}

import { formatBeans, formatMoney } from '@/core/money';
import type { OrderSide } from '../order_status';
import { isExternalOrder, type ServiceOrder } from '../service_order';
import { orderSideOf } from './order_guidance';
import { isCompanionOrder } from './order_proofs';

export const orderTitle = ({ packageName, serviceSpec, gameName }: ServiceOrder): string =>
  packageName || serviceSpec || gameName;

/** The mark of an order on its card. */
export const serviceKindMark = (order: ServiceOrder): string => (isCompanionOrder(order) ? '陪' : '练');

export function counterpartName(order: ServiceOrder, side: OrderSide): string {
  if (side === 'provider') return order.customerName || '老板';
  return order.providerUserId ? order.providerName : '等待大神接单';
}

/** An amount in the currency in which the order was paid. */
export const orderAmountText = (order: ServiceOrder, amount = order.totalAmount): string =>
  isExternalOrder(order) ? formatMoney(amount) : formatBeans(amount);

/** Names an order in a question about it. */
export const orderFacts = (order: ServiceOrder): string =>
  `「${orderTitle(order)}」${counterpartName(order, orderSideOf(order))} · ${orderAmountText(order)}`;

/** The facts by which a provider decides whether to take an order. */
export function orderTags(order: ServiceOrder): string[] {
  const { gameName, zoneName, region, scheduleText, durationText, currentRank } = order;
  const own = isCompanionOrder(order) ? [scheduleText, durationText] : [currentRank];
  return [gameName, zoneName, region, ...own].filter(Boolean);
}

const resultMessages: Record<string, string> = {
  ACCEPT: '已接单，记得上传服务凭证',
  REJECT: '已拒绝接单，订单金额将退回老板',
  START: '已开始服务',
  SUBMIT: '已提交，等老板确认',
  CONFIRM: '已确认完成，款项将结算给大神',
  CANCEL: '订单已取消',
};

export const actionResultMessage = (action: string): string => resultMessages[action] ?? '操作已提交';

import type { Account } from '../../accounts';
import type { NoticeText } from '../../notices/notice';
import { sendNotice } from '../../notices/notices';
import type { World } from '../../world';
import { type Order, type OrderStatus, teamOf } from '../order';
import type { Step } from './step';

type Role = 'BUYER' | 'PROVIDER' | 'ORDER_SERVICE';

const targets: Record<Role, string> = {
  BUYER: 'ORDER_DETAIL',
  PROVIDER: 'PROVIDER_ORDER_DETAIL',
  ORDER_SERVICE: 'STAFF_ORDER_DETAIL',
};

/** The role that has to act next. */
const turns: Partial<Record<OrderStatus, Role>> = {
  PENDING_DISPATCH: 'ORDER_SERVICE',
  WAITING_ACCEPT: 'PROVIDER',
  ACCEPTED: 'PROVIDER',
  SUBMITTED: 'BUYER',
  REVIEW: 'BUYER',
};

/** Sends a notice about an order. */
export function tellOfOrder(world: World, order: Order, account: Account, text: Partial<NoticeText>) {
  sendNotice(world, account, {
    domain: 'ORDER',
    bizType: order.status,
    bizNo: order.orderNo,
    title: '',
    content: '',
    targetId: order.id,
    ...text,
  });
}

/** Notifies all participants of a step, except the one who made it. */
export function tellOthers(world: World, order: Order, { by, title, text, action }: Step) {
  const isDispute = order.status === 'DISPUTE' || action === 'DISPUTE' || action === 'CANCEL_DISPUTE';
  // Providers are notified from the payment on.
  const team = order.paidAt ? (order.takenAt ? teamOf(order) : [order.provider]) : [];
  const people: [Role, Account | undefined][] = [
    ['BUYER', order.buyer],
    ...team.map((provider): [Role, Account | undefined] => ['PROVIDER', provider]),
    ['ORDER_SERVICE', order.staff],
  ];
  const opensGroup = (role: Role) =>
    order.group && (isDispute || (role === 'ORDER_SERVICE' && action === 'GROUP_CREATED'));
  for (const [receiverRole, account] of people) {
    if (!account || account === by) continue;
    const isNew = action === 'PAY' && receiverRole === 'PROVIDER';
    const { name } = order.offer;
    tellOfOrder(world, order, account, {
      receiverRole,
      ...(isNew ? { title: '新订单待接单', content: name } : { title, content: text || name }),
      bizType: isDispute ? 'DISPUTE' : order.status,
      targetType: isDispute ? 'DISPUTE_DETAIL' : targets[receiverRole],
      targetExtra: opensGroup(receiverRole) ? { groupChatId: order.group!.groupId } : {},
      actionRequired: turns[order.status] === receiverRole,
    });
  }
}

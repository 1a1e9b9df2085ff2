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

/** Who has to do something next. */
const turns: Partial<Record<OrderStatus, Role>> = {
  PENDING_DISPATCH: 'ORDER_SERVICE',
  WAITING_ACCEPT: 'PROVIDER',
  ACCEPTED: 'PROVIDER',
  SUBMITTED: 'BUYER',
  REVIEW: 'BUYER',
};

/** A notice about an order. */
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

/** Tells everybody who has to do with an order, but the one who did it, what happened. */
export function tellOthers(world: World, order: Order, { by, title, text, action }: Step) {
  const isDispute = order.status === 'DISPUTE' || action === 'DISPUTE' || action === 'CANCEL_DISPUTE';
  // A provider hears of an order when it is paid.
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
    tellOfOrder(world, order, account, {
      receiverRole,
      title,
      content: text || order.offer.name,
      bizType: isDispute ? 'DISPUTE' : order.status,
      targetType: isDispute ? 'DISPUTE_DETAIL' : targets[receiverRole],
      targetExtra: opensGroup(receiverRole) ? { groupChatId: order.group!.groupId } : {},
      actionRequired: turns[order.status] === receiverRole,
    });
  }
}

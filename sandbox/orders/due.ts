import type { World } from '../world';
import { nobodyCame, type Order, type OrderStatus, worldTime } from './order';
import { allOrders } from './orders';
import { endInvitation, isEditable } from './splits/changes';
import { confirm } from './steps/serving';
import { takeStep } from './steps/step';
import { cancel, publish } from './steps/taking';

type End = (world: World, order: Order, at: number) => void;

const cancelled =
  (title: string): End =>
  (world, order, at) =>
    cancel(world, order, { title, at });

/** What happens when the time limit of a state runs out. */
const ends: Partial<Record<OrderStatus, End>> = {
  PENDING_PAYMENT: cancelled('超时未支付，订单已关闭'),
  PENDING_DISPATCH: (world, order, at) => publish(world, order, undefined, at),
  HALL_OPEN: (world, order, at) => cancel(world, order, { title: nobodyCame(order), at }),
  WAITING_ACCEPT: cancelled('大神超时未接单，款项已退回'),
  SUBMITTED: (world, order, at) => confirm(world, order, undefined, at),
  REVIEW: (world, order, at) =>
    takeStep(world, order, { action: 'REVIEW', to: 'COMPLETED', title: '订单已完成', at }),
};

interface Due {
  at: number;
  happen: () => void;
}

/** The next timed events of an order. None while its clock is paused. */
function nextOf(world: World, order: Order): Due[] {
  if (order.restsSince !== undefined) return [];
  const now = world.now();
  const at = (own: number) => worldTime(order, own, now);
  const invitations = order.shares
    .filter(({ status, dueAt }) => isEditable(order) && status === 'INVITED' && dueAt !== undefined)
    .map((share) => ({ at: at(share.dueAt!), happen: () => endInvitation(world, order, share) }));
  const end = ends[order.status];
  if (!end || order.endsAt === undefined) return invitations;
  const endsAt = at(order.endsAt);
  return [...invitations, { at: endsAt, happen: () => end(world, order, endsAt) }];
}

/** Runs all due events in chronological order. */
export function catchUp(world: World) {
  for (;;) {
    const due = allOrders(world)
      .flatMap((order) => nextOf(world, order))
      .filter(({ at }) => at <= world.now())
      .sort((a, b) => a.at - b.at)[0];
    if (!due) break;
    due.happen();
  }
}

import type { Account } from '../../accounts';
import { endTasks } from '../../notices/notices';
import type { World } from '../../world';
import { callProviders, signalHall } from '../hall/hall';
import { type Order, type OrderStatus, ownTime } from '../order';
import { type OrderRules, orderRulesIn } from '../rules';
import { endGroup, fillGroup, postProgress } from './conversation';
import { tellOthers } from './news';

export interface Step {
  /** The action shown on the chat card. Without one, no card is posted. */
  action?: string;
  to?: OrderStatus;
  title: string;
  text?: string;
  /** Undefined for timed events. */
  by?: Account;
  at?: number;
}

const minute = 60_000;

/** The time limit of each status, in minutes. */
const limits: Partial<Record<OrderStatus, (rules: OrderRules) => number>> = {
  PENDING_PAYMENT: ({ payTimeoutHours }) => payTimeoutHours * 60,
  PENDING_DISPATCH: ({ hallTimeoutMinutes }) => hallTimeoutMinutes,
  HALL_OPEN: ({ hallTimeoutMinutes }) => hallTimeoutMinutes,
  WAITING_ACCEPT: ({ acceptTimeoutHours }) => acceptTimeoutHours * 60,
  SUBMITTED: ({ autoConfirmHours }) => autoConfirmHours * 60,
  REVIEW: ({ reviewTimeoutDays }) => reviewTimeoutDays * 24 * 60,
};

/** Every change of an order goes through here, which notifies all participants. */
export function takeStep(world: World, order: Order, step: Step) {
  const { to, title, text = '', at = world.now() } = step;
  const from = order.status;
  if (to) enter(world, order, to, at);
  updateClock(order, at);
  order.version += 1;
  order.events.push({ at, title, text });
  const announced = fillGroup(world, order) ? { ...step, action: 'GROUP_CREATED' } : step;
  if (announced.action) postProgress(world, order, announced);
  endGroup(world, order);
  if (from !== order.status) endTasks(world, order.orderNo);
  tellOthers(world, order, announced);
  if (from === order.status) return;
  if (from === 'HALL_OPEN') signalHall(world, order, 'CLOSED');
  if (order.status === 'HALL_OPEN') {
    signalHall(world, order, 'OPEN');
    callProviders(world, order);
  }
}

function enter(world: World, order: Order, to: OrderStatus, at: number) {
  // A dispute only pauses a status. The remaining time continues afterwards.
  const goesOn = to === 'DISPUTE' || (order.status === 'DISPUTE' && to === order.dispute?.before);
  order.status = to;
  if (to === 'HALL_OPEN') order.publishedAt = at;
  if (!goesOn) order.endsAt = endOf(world, order, at);
}

/** The time limit of a status that begins now, on the order's clock. */
export function endOf(world: World, order: Order, at: number): number | undefined {
  const minutes = limits[order.status]?.(orderRulesIn(world));
  return minutes === undefined ? undefined : ownTime(order, at) + minutes * minute;
}

/** Pauses or resumes the order's clock. */
function updateClock(order: Order, at: number) {
  const rests = order.frozen !== undefined || order.status === 'DISPUTE';
  if (rests) order.restsSince ??= at;
  else if (order.restsSince !== undefined) {
    order.rested += at - order.restsSince;
    order.restsSince = undefined;
  }
}

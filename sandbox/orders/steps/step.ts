import type { Account } from '../../accounts';
import { endTasks } from '../../notices/notices';
import type { World } from '../../world';
import { callProviders, signalHall } from '../hall/hall';
import { type Order, type OrderStatus, ownTime } from '../order';
import { type OrderRules, orderRulesIn } from '../rules';
import { endGroup, fillGroup, postProgress } from './conversation';
import { tellOthers } from './news';

export interface Step {
  /** By this word of the app a card in the chat says what happened; without one there is none. */
  action?: string;
  to?: OrderStatus;
  title: string;
  text?: string;
  /** Nobody for what time brings about. */
  by?: Account;
  at?: number;
}

const minute = 60_000;

/** After how many minutes a state ends by itself. */
const limits: Partial<Record<OrderStatus, (rules: OrderRules) => number>> = {
  PENDING_PAYMENT: ({ payTimeoutHours }) => payTimeoutHours * 60,
  PENDING_DISPATCH: ({ hallTimeoutMinutes }) => hallTimeoutMinutes,
  HALL_OPEN: ({ hallTimeoutMinutes }) => hallTimeoutMinutes,
  WAITING_ACCEPT: ({ acceptTimeoutHours }) => acceptTimeoutHours * 60,
  SUBMITTED: ({ autoConfirmHours }) => autoConfirmHours * 60,
  REVIEW: ({ reviewTimeoutDays }) => reviewTimeoutDays * 24 * 60,
};

/** Whatever happens to an order happens here, so that everybody who has to do with it hears of it. */
export function takeStep(world: World, order: Order, step: Step) {
  const { to, title, text = '', at = world.now() } = step;
  const from = order.status;
  if (to) enter(world, order, to, at);
  letRest(order, at);
  order.version += 1;
  order.events.push({ at, title, text });
  const told = fillGroup(world, order) ? { ...step, action: 'GROUP_CREATED' } : step;
  if (told.action) postProgress(world, order, told);
  endGroup(world, order);
  if (from !== order.status) endTasks(world, order.orderNo);
  tellOthers(world, order, told);
  if (from === order.status) return;
  if (from === 'HALL_OPEN') signalHall(world, order, 'CLOSED');
  if (order.status === 'HALL_OPEN') {
    signalHall(world, order, 'OPEN');
    callProviders(world, order);
  }
}

function enter(world: World, order: Order, to: OrderStatus, at: number) {
  // A dispute only interrupts a state: what was left of its time counts when it goes on.
  const goesOn = to === 'DISPUTE' || (order.status === 'DISPUTE' && to === order.dispute?.before);
  order.status = to;
  if (to === 'HALL_OPEN') order.publishedAt = at;
  if (!goesOn) order.endsAt = endOf(world, order, at);
}

/** When the state that an order enters now ends by itself, in the order's own time. */
export function endOf(world: World, order: Order, at: number): number | undefined {
  const minutes = limits[order.status]?.(orderRulesIn(world));
  return minutes === undefined ? undefined : ownTime(order, at) + minutes * minute;
}

/** Stops the order's own time, or lets it go on. */
function letRest(order: Order, at: number) {
  const rests = order.frozen !== undefined || order.status === 'DISPUTE';
  if (rests) order.restsSince ??= at;
  else if (order.restsSince !== undefined) {
    order.rested += at - order.restsSince;
    order.restsSince = undefined;
  }
}

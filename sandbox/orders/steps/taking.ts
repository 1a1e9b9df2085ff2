import type { Account } from '../../accounts';
import { providerOf } from '../../providers/providers';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { checkMayTake, isFull } from '../hall/capacity';
import { isMatch } from '../hall/matching';
import { isEnded, type Order } from '../order';
import { checkVersion, ordersIn } from '../orders';
import { returnPrice } from './money';
import { takeStep } from './step';

/** Assigns an order from the hall. The first request wins. */
export function grab(world: World, me: Account, id: string, version: number): Order {
  const order = ordersIn(world).get(id);
  const provider = providerOf(world, me);
  if (!order?.publishedAt || !provider || !isMatch(world, order, me)) return refuse('订单不存在');
  if (order.provider === me) return order;
  if (order.status !== 'HALL_OPEN') refuse(isEnded(order) ? '订单已取消' : '已被其他大神接单');
  checkVersion(order, version);
  checkMayTake(world, provider, order.offer);
  order.provider = me;
  hold(world, order, me);
  return order;
}

export function accept(world: World, me: Account, order: Order) {
  checkMayTake(world, providerOf(world, me)!, order.offer);
  hold(world, order, me);
}

/** Rejects an order. This counts against the provider unless they have reached the limit. */
export function reject(world: World, me: Account, order: Order) {
  order.isRejected = !isFull(world, providerOf(world, me)!);
  cancel(world, order, { action: 'REJECT', title: '大神暂时没空', text: '款项已退回', by: me });
}

function hold(world: World, order: Order, me: Account) {
  order.takenAt = world.now();
  takeStep(world, order, {
    action: 'ACCEPT',
    to: 'ACCEPTED',
    title: '大神已接单',
    text: `${me.nickname} 已接单，等待开始服务`,
    by: me,
  });
}

export function publish(world: World, order: Order, by?: Account, at?: number) {
  const text = by ? '' : '超时未处理，由系统代发布';
  order.publishedBy = by;
  takeStep(world, order, { to: 'HALL_OPEN', title: '已发布到接单大厅', text, by, at });
}

/** Cancels an order that has not been started, with a refund. */
export function cancel(
  world: World,
  order: Order,
  step: { title: string; text?: string; by?: Account; at?: number; action?: string },
) {
  const at = step.at ?? world.now();
  returnPrice(world, order, at);
  order.endedAt = at;
  takeStep(world, order, { action: 'CANCEL', to: 'CANCELLED', ...step });
}

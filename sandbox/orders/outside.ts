/*
 * Lets an account claim an order that came in from outside, looked up by its external number, and
 * records the claim as a step.
 */
import type { Account } from '../accounts';
import { refuse } from '../routes';
import type { World } from '../world';
import type { Order } from './order';
import { allOrders } from './orders';
import { takeStep } from './steps/step';

/** Returns the latest order with this external number. */
export const outsideOrder = (world: World, orderNo: string): Order | undefined =>
  allOrders(world).findLast(({ outside }) => outside?.orderNo === orderNo);

/** Assigns an external order to its buyer. */
export function bindOutsideOrder(world: World, me: Account, orderNo: string): Order {
  const order = outsideOrder(world, orderNo) ?? refuse('没有找到该订单，请核对订单号');
  // Comes first so that a repeated claim by the same buyer returns the order unchanged, even if it
  // has been cancelled since.
  if (order.buyer === me) return order;
  if (order.buyer) refuse('该订单已被其他账号认领');
  if (order.status === 'CANCELLED') refuse('第三方订单已取消');
  if (order.provider === me) refuse('不能认领自己接的订单');
  order.buyer = me;
  takeStep(world, order, { title: '老板已绑定订单', text: me.nickname, by: me });
  return order;
}

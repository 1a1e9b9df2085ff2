import type { World } from '../world';
import { catchUp } from './due';
import type { Order } from './order';
import { allOrders } from './orders';
import { type OrderRules, orderRulesIn } from './rules';
import { decideDispute, type Verdict } from './steps/disputes';

export const orderControls = {
  orderRules(world: World, rules: Partial<OrderRules>) {
    Object.assign(orderRulesIn(world), rules);
  },

  decideDispute(world: World, { order, ...verdict }: { order: string } & Verdict) {
    catchUp(world);
    decideDispute(world, orderWith(world, order), verdict);
  },
};

/** Finds an order by number or id. */
function orderWith(world: World, name: string): Order {
  const order = allOrders(world).find(({ id, orderNo }) => name === id || name === orderNo);
  if (!order) throw new Error(`There is no order ${name}`);
  return order;
}

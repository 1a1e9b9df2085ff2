import { type Account, accountsIn, demoPhones } from '../accounts';
import { refuse } from '../routes';
import { type World, worldPart } from '../world';
import { isMatch } from './hall/matching';
import type { Order } from './order';

/** All orders, oldest first. */
export const ordersIn = worldPart(() => new Map<string, Order>());

export const allOrders = (world: World): Order[] => [...ordersIn(world).values()];

/** The staff member who looks after orders. */
export const orderServiceIn = (world: World): Account =>
  accountsIn(world).withPhone(demoPhones.orderService) ?? accountsIn(world).named('思语');

export type OrderRole = 'BUYER' | 'PROVIDER' | 'MEMBER' | 'ORDER_SERVICE';

/** The role of an account in an order. Undefined if it may not see the order. */
export function roleIn(world: World, order: Order, account: Account): OrderRole | undefined {
  if (order.buyer === account) return 'BUYER';
  if (order.provider === account) return 'PROVIDER';
  if (order.shares.some(({ member }) => member === account)) return 'MEMBER';
  if (order.staff === account) return 'ORDER_SERVICE';
  return order.status === 'HALL_OPEN' && isMatch(world, order, account) ? 'PROVIDER' : undefined;
}

/** Returns an order that the account may access, or refuses. */
export function orderFor(world: World, me: Account, id: string, roles?: readonly OrderRole[]): Order {
  const order = ordersIn(world).get(id);
  const role = order && roleIn(world, order, me);
  return order && role && (roles?.includes(role) ?? true) ? order : refuse('订单不存在');
}

/** Refuses a change with an outdated version. */
export function checkVersion({ version }: { version: number }, sent: number) {
  if (sent !== version) refuse('订单状态已更新，请刷新后重试', 409);
}

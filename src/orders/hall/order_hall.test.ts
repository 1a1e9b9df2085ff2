import { observable } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { appUser } from '../../../sandbox/chat/people/app_user';
import { allOrders } from '../../../sandbox/orders/orders';
import { publish } from '../../../sandbox/orders/steps/taking';
import type { Sandbox } from '../../../sandbox/server';
import { OrderHallScreen } from './order_hall_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat(demoPhones.provider);
});
afterAll(() => sandbox.stop());
beforeEach(() => replaceAll(pages.mainShell));

async function open() {
  const place = observable({ isCovered: false });
  const screen = new OrderHallScreen(new ScreenScope(), () => place.isCovered);
  await screen.load();
  return { screen, place, listed: (id: string) => screen.orders!.some((order) => order.id === id) };
}

test('an order grabbed by another provider disappears, and an earlier tap on it shows an error', async () => {
  const { screen, listed } = await open();
  const rival = appUser(sandbox, demoPhones.secondProvider);
  const { data } = await rival.ask('GET /app/service-orders/hall');
  const order = screen.orders!.find(({ id }) => data.some((other: { id: string }) => other.id === id))!;
  await rival.ask(`POST /app/service-orders/${order.id}/grab`, { version: order.version });
  await expect.poll(() => listed(order.id)).toBe(false);

  await screen.grab(order);
  expect(toasts.current).toMatchObject({ text: '手慢了，这一单已经被抢走了', tone: 'warning' });
  expect(stack.open.length).toBe(1);
  screen.scope.close();
});

test('a double tap grabs a single order and opens it', async () => {
  const { screen, listed } = await open();
  const [first, second] = screen.orders!;
  const grabbing = screen.grab(first!);
  await screen.grab(second!);
  await grabbing;
  expect(toasts.current?.text).toBe('抢单成功，请尽快联系买家');
  expect(stack.top?.params).toMatchObject({ orderId: first!.id });
  expect([listed(first!.id), listed(second!.id)]).toEqual([false, true]);

  // A repeated request can be refused although the order is theirs.
  replaceAll(pages.mainShell);
  sandbox.control.refuse({ path: `/app/service-orders/${first!.id}/grab`, msg: '已被其他大神接单' });
  await screen.grab(first!);
  expect(stack.top?.params).toMatchObject({ orderId: first!.id });
  screen.scope.close();
});

test('the hall stops loading while covered, and catches up afterwards', async () => {
  const { screen, place, listed } = await open();
  const { world } = sandbox;
  const order = allOrders(world).find(({ status }) => status === 'PENDING_DISPATCH')!;
  place.isCovered = true;
  publish(world, order);
  await screen.reloadHall();
  expect(listed(order.id)).toBe(false);
  place.isCovered = false;
  await expect.poll(() => listed(order.id)).toBe(true);
  screen.scope.close();
});

test('a failed first load shows its error until there are orders, and later failures keep the list', async () => {
  const refuse = () => sandbox.control.refuse({ path: '/app/service-orders/hall', msg: '服务繁忙' });
  refuse();
  const { screen } = await open();
  expect([screen.orders, screen.failure]).toEqual([undefined, '服务繁忙']);
  await screen.reloadHall();
  const count = screen.orders!.length;
  refuse();
  await screen.refresh();
  expect([screen.orders!.length, screen.failure, toasts.current?.text]).toEqual([
    count,
    undefined,
    '服务繁忙',
  ]);
  screen.scope.close();
});

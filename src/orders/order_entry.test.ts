import { when } from 'mobx';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { page } from '@/ui_kit/navigation';
import { Layer } from '@/ui_kit/navigation/layer';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { youthMode } from '@/youth_mode/youth_mode';
import { demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { openOrderEntry } from './order_entry';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
afterEach(() => {
  for (const layer of stack.layers) stack.remove(layer);
});

const orderPage = page<{ packageId: string }, void>(() => () => null);
const isOpen = () => stack.open.filter((layer) => layer.page === orderPage).length;

/** Taps, and waits until the page has opened or an error is shown. */
async function open(taps = 1) {
  const tap = () => openOrderEntry(orderPage, { packageId: '7' });
  await Promise.race([Promise.all(Array.from({ length: taps }, tap)), when(() => isOpen() > 0)]);
}

test('a double tap opens one order page', async () => {
  await signIn();
  await open(2);
  expect(isOpen()).toBe(1);
});

test('nothing opens if the user has moved to another page or tab during the check', async () => {
  await signIn(demoPhones.provider);
  sandbox.control.slowOrigin({ ms: 50 });
  const opening = open();
  stack.add(new Layer(page(() => () => null)));
  await opening;
  const openingAgain = open();
  stack.tabChanges++;
  await openingAgain;
  sandbox.control.startOrigin();
  expect(isOpen()).toBe(0);
});

test('users may continue if the check fails or takes too long', async () => {
  await signIn(demoPhones.newcomer);
  sandbox.control.refuse({ path: '/app/staff/capabilities' });
  await open();
  expect(isOpen()).toBe(1);
  sandbox.control.slowOrigin({ ms: 60_000 });
  void open();
  await expect.poll(isOpen).toBe(2);
  sandbox.control.startOrigin();
});

test('staff and users in youth mode see why they cannot order', async () => {
  await signIn(demoPhones.orderService);
  await open();
  expect(toasts.current?.text).toBe('平台客服账号不能下单，请使用个人账号');
  youthMode.status = { ...youthMode.status, enabled: true };
  await open();
  expect([toasts.current?.text, isOpen()]).toEqual(['青少年模式下暂不支持下单', 0]);
});

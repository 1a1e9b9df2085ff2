import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { minorMode } from '@/settings/youth_mode/minor_mode_controller';
import { page, push } from '@/ui_kit/navigation';
import { Layer, stack } from '@/ui_kit/navigation/stack';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { openOrderEntry } from './order_entry';

vi.mock('@/ui_kit/overlays/toasts', () => ({ showWarningToast: vi.fn() }));
vi.mock('@/ui_kit/navigation', async (load) => ({ ...(await load<object>()), push: vi.fn() }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
afterEach(() => vi.clearAllMocks());

const orderPage = page<{ packageId: string }, void>(() => () => null);
const open = () => openOrderEntry(orderPage, { packageId: '7' });

test('a double tap opens one order page', async () => {
  await signIn();
  await Promise.all([open(), open()]);
  expect(vi.mocked(push).mock.calls).toEqual([[orderPage, { packageId: '7' }]]);
});

test('nothing opens over the page to which the user went during the check', async () => {
  await signIn();
  const opening = open();
  const elsewhere = new Layer(page(() => () => null));
  stack.add(elsewhere);
  await opening;
  stack.remove(elsewhere);
  expect(push).not.toHaveBeenCalled();
});

test('who cannot be checked may go on', async () => {
  await signIn(demoPhones.newcomer);
  sandbox.control.refuse({ path: '/app/staff/capabilities' });
  await open();
  expect(push).toHaveBeenCalledOnce();
});

test('staff and minors are told why they may not order', async () => {
  await signIn(demoPhones.orderService);
  await open();
  minorMode.status = { ...minorMode.status, enabled: true };
  await open();
  expect(vi.mocked(showWarningToast).mock.calls).toEqual([
    ['平台客服账号不能下单，请使用个人账号'],
    ['青少年模式下暂不支持下单'],
  ]);
  expect(push).not.toHaveBeenCalled();
});

import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { connectSandbox, signIn } from '../testing';
import { fetchIsProvider, isStaffAccount, readStaffCapabilities, receivesBuyers } from './account_roles';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

test.each([
  // phone, staff, order customer service, provider
  [demoPhones.buyer, false, false, false],
  [demoPhones.provider, false, false, true],
  [demoPhones.orderService, true, true, false],
  [demoPhones.hr, true, false, false],
])('%s', async (phone, ...roles) => {
  await signIn(phone);
  expect(await Promise.all([isStaffAccount(), receivesBuyers(), fetchIsProvider()])).toEqual(roles);
});

test('an answer is remembered for its account; no answer is not', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  await signIn(demoPhones.newcomer);
  const refuse = () => sandbox.control.refuse({ path: '/app/staff/capabilities' });
  refuse();
  expect(await isStaffAccount()).toBeUndefined();
  expect(await isStaffAccount()).toBe(false);
  refuse();
  expect(await isStaffAccount()).toBe(false);
  vi.advanceTimersByTime(120_000);
  expect(await isStaffAccount()).toBeUndefined();
  vi.useRealTimers();
});

test.each([
  [{ staff: true, realNameVerified: true }, '平台客服不能申请成为大神'],
  [{ realNameVerified: true, providerApplicationBlockReason: ' ' }, '当前暂不能提交大神申请'],
  [{ staff: 'true' }, '请先完成实名认证'],
  [{ providerApplicationBlockReason: '名额已满' }, '名额已满'],
])('%j may not apply', (json, reason) => {
  expect(readStaffCapabilities(json).providerApplicationBlockReason).toBe(reason);
});

import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { connectSandbox, signIn } from '../testing';
import { fetchIsProvider, isStaffAccount, readStaffCapabilities, receivesBuyers } from './account_roles';

const PATIENCE = 10_000;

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
  expect(await Promise.all([isStaffAccount(PATIENCE), receivesBuyers(), fetchIsProvider()])).toEqual(roles);
});

test('the last known role is used until there is a new answer', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  for (const [phone, staff] of [
    [demoPhones.hr, true],
    [demoPhones.newcomer, false],
  ] as const) {
    await signIn(phone);
    expect(await isStaffAccount(PATIENCE)).toBe(staff);
    vi.advanceTimersByTime(120_000);
    sandbox.control.refuse({ path: '/app/staff/capabilities' });
    expect(await isStaffAccount(PATIENCE)).toBe(staff);
  }
  vi.useRealTimers();
});

test.each([
  [{ staff: true, realNameVerified: true }, '平台客服不能申请成为大神'],
  [{ realNameVerified: true, providerApplicationBlockReason: ' ' }, '当前暂不能提交大神申请'],
  [{ staff: 'true' }, '请先完成实名认证'],
  [{ providerApplicationBlockReason: '名额已满' }, '名额已满'],
])('an account with %j may not apply', (json, reason) => {
  expect(readStaffCapabilities(json).providerApplicationBlockReason).toBe(reason);
});

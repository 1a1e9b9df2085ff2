import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { startSandbox } from '../testing';
import { endOf, plans } from './plans';

test('a paid level is granted, and lower levels than the current one are refused', async () => {
  const sandbox = await startSandbox();
  const buyer = appUser(sandbox, demoPhones.buyer);
  sandbox.control.changeMember({ phone: demoPhones.buyer, vipLevel: 4 });
  const order = (level: number) =>
    buyer.ask('POST /app/member/pay/order/create', {
      planId: plans.find(({ vipLevel }) => vipLevel === level)!.id,
      payChannel: 'balance',
    });
  expect((await order(3)).msg).toContain('不能开通更低的等级');
  const { orderNo } = (await order(5)).data;
  await buyer.ask('POST /app/member/pay/order/balance', { orderNo, fundPassword: '135790' });
  expect((await buyer.ask('GET /app/member/me')).data).toMatchObject({ vipLevel: 5, vipActive: true });
  await sandbox.stop();
});

test.each([
  [7, 'day', '2026-01-31', '2026-02-07'],
  [1, 'month', '2026-01-31', '2026-02-28'],
  [3, 'month', '2026-11-30', '2027-02-28'],
  [1, 'month', '2026-02-28', '2026-03-28'],
  [1, 'year', '2028-02-29', '2029-02-28'],
])('%s %s from %s ends on %s', (durationDays, durationUnit, start, end) => {
  const plan = plans.find((one) => one.durationUnit === durationUnit)!;
  expect(endOf({ ...plan, durationDays }, Date.parse(start))).toBe(Date.parse(end));
});

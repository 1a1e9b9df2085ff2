import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { startSandbox } from '../testing';
import { plans } from './plans';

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

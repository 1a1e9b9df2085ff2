import { afterAll, beforeAll, expect, test } from 'vitest';
import { callApi } from '@/core/network';
import { connectSandbox, signIn } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import {
  fetchReferralInvitees,
  fetchReferralOverview,
  readReferralInvitee,
  readReferralOverview,
  shareRateText,
} from './referral_api';

test('rates are rounded', () => {
  expect([0.05, 0.07, 0.125, 0].map(shareRateText)).toEqual(['5%', '7%', '12.5%', '']);
});

test('an invitee without details is a new user of level 1, and an invalid amount is refused', () => {
  expect(readReferralInvitee({ vip: 'TRUE', userLevel: 5000, nickname: ' ' })).toMatchObject({
    nickname: '新用户',
    vip: false,
    userLevel: 999,
    contributedAmount: 0,
  });
  expect(readReferralInvitee({ vip: 1 })).toMatchObject({ vip: true, userLevel: 1 });
  expect(readReferralOverview({ inviteLink: '  ' }).inviteLink).toBe('');
  expect(() => readReferralOverview({ monthEarnings: '1.234' })).toThrow('本月推荐分成精度超过分');
});

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

test('new invitees come first, and the totals add up', async () => {
  await signIn(demoPhones.provider);
  const before = readReferralOverview(await fetchReferralOverview());
  await callApi('POST', '/invite', '注册', {
    ifLost: 'fail',
    body: { phone: '13700001111', inviteCode: before.inviteCode },
    withAuth: false,
  });
  const overview = readReferralOverview(await fetchReferralOverview());
  expect(overview.invitedCount).toBe(before.invitedCount + 1);
  const pages = await Promise.all([1, 2].map(fetchReferralInvitees));
  const invitees = pages.flatMap(({ rows }) => rows);
  expect(invitees[0]).toMatchObject({ nickname: '用户1111', userLevel: 1, orderCount: 0 });
  expect(invitees).toHaveLength(overview.invitedCount);
  expect(invitees.reduce((sum, { contributedAmount }) => sum + contributedAmount, 0)).toBe(
    overview.totalEarnings,
  );
});

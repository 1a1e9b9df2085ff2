import { expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { demoPhones } from '../../sandbox/accounts';
import { fetchIncomeAccount, readIncomeAccount } from './income_account';
import { loadWalletRules, readWalletRules } from './wallet_rules';
import { kycStatusLabel, kycStatusSummary, openWalletSetup } from './wallet_setup';
import { fetchWalletStatus, readWalletStatus } from './wallet_status';

test('a wallet is read with either spelling of its keys', () => {
  expect(
    readWalletStatus({
      wallet_enabled: 'Yes',
      walletStatus: null,
      wallet_status: 3,
      balance: 10.5,
      kyc_status: 1,
      realName: '陈家豪',
      kycPhotoRequired: 'no',
    }),
  ).toEqual({
    walletEnabled: true,
    walletStatus: 'WalletState.active',
    balance: 1050,
    fundPasswordSet: false,
    kycStatus: 'WalletKycState.approved',
    realName: '陈家豪',
    rejectReason: '',
    kycPhotoRequired: false,
  });
  expect(readWalletStatus({ walletStatus: '3 ', kycStatus: '9' })).toMatchObject({
    walletStatus: 'WalletState.unknown',
    kycStatus: 'WalletKycState.unknown',
    kycPhotoRequired: true,
  });
  expect(() => readWalletStatus({ balance: '1,000' })).toThrow('余额格式异常');
});

test('an income account falls back to its total, and a missing notice differs from one not accepted', () => {
  expect(readIncomeAccount({})).toMatchObject({ visible: false, totalCents: 0, taxNoticeAccepted: true });
  const account = readIncomeAccount({ totalCents: '500', withdrawableCents: null, taxNoticeAccepted: null });
  expect(account).toMatchObject({ withdrawableCents: 500, taxNoticeAccepted: false });
  expect(() => readIncomeAccount({ lockedCents: 12.5 })).toThrow('金额格式异常');
  expect(() => readIncomeAccount({ giftHoldDays: '7' })).toThrow('获取收益账户失败：data 格式异常');
});

test('rules with an invalid fee are rejected', () => {
  expect(readWalletRules({ recharge_min_cents: 100, withdrawFeeRatePercent: '0.150' })).toMatchObject({
    rechargeMinCents: 100,
    withdrawMaxCents: 0,
  });
  expect(() => readWalletRules({ withdrawFeeRatePercent: '0.155' })).toThrow('手续费率精度超过分');
});

test('the backend sends all three records', async () => {
  const sandbox = await connectSandbox();
  await signIn(demoPhones.provider);
  expect(await fetchIncomeAccount()).toMatchObject({ visible: true, giftHoldDays: 7 });
  expect(await fetchWalletStatus()).toMatchObject({ walletStatus: 'WalletState.active', realName: '沈南枝' });
  expect((await loadWalletRules()).rechargeMaxCents).toBeGreaterThan(0);
  await sandbox.stop();
});

test.each([
  [{}, '未开通', '需先开通钱包并设置资金密码', 'wallet'],
  [
    { walletStatus: 1, fundPasswordSet: 1, kycPhotoRequired: 0 },
    '待认证',
    '填写本人姓名与身份证号即可完成认证',
    'realName',
  ],
  [{ walletStatus: 1, fundPasswordSet: 1, walletEnabled: 0 }, '待认证', '上传本人证件完成认证', 'wallet'],
  [{ walletStatus: 3, kycStatus: 0 }, '审核中', '资料已提交，审核完成后钱包将自动启用', 'wallet'],
  [{ walletStatus: 3, kycStatus: 1 }, '已认证', '身份信息已通过审核', 'realName'],
  [
    { walletStatus: 1, kycStatus: 2, fundPasswordSet: 1, rejectReason: '照片模糊' },
    '未通过',
    '未通过：照片模糊',
    'realName',
  ],
])('the real-name state of %j is "%s" and opens the next step', async (json, label, summary, next) => {
  const status = readWalletStatus({ walletEnabled: 1, ...json });
  expect([kycStatusLabel(status), kycStatusSummary(status)]).toEqual([label, summary]);
  const closed = openWalletSetup(status);
  await expect.poll(() => stack.top?.page.name).toBe(next);
  stack.top?.close();
  await closed;
});

import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test } from './app';

test('a recharge is charged once, even if the app is closed during the payment', async ({
  page,
  sandbox,
}) => {
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByText('我的').tap();
  await page.getByRole('button', { name: '我的钱包' }).tap();
  const balance = (beans: string) => page.getByText(beans, { exact: true }).filter({ visible: true }).first();
  // The page below also has a balance and a button with this name.
  await expect(page.getByRole('heading', { name: '我的钱包' })).toBeVisible();
  await expect(page.getByRole('button', { name: '我的钱包' })).toBeHidden();
  await expect(balance('2000.00')).toBeVisible();

  const buy = async (outcome: string) => {
    await page.getByRole('button', { name: '充值', exact: true }).dblclick();
    await page.getByRole('button', { name: '金豆 100.00', exact: true }).tap();
    await page.getByRole('button', { name: '确认充值' }).tap();
    await page.getByRole('button', { name: outcome, exact: true }).tap();
  };
  await buy('支付成功');
  await expect(page.getByText('充值成功')).toBeVisible();
  await expect(balance('2100.00')).toBeVisible();

  await buy('已支付，无返回');
  await page.reload();
  await expect(balance('2200.00')).toBeVisible();
});

test('income can be withdrawn, and is refunded if the withdrawal is rejected', async ({ page, sandbox }) => {
  await signIn(page, sandbox, demoPhones.provider);
  await page.getByRole('navigation').getByText('我的').tap();
  await page.getByRole('button', { name: '我的钱包' }).tap();
  await page.getByRole('button', { name: '收益账户' }).tap();
  await page.getByRole('button', { name: '提现', exact: true }).tap();
  await page.getByRole('button', { name: '全部提现' }).tap();
  await page.getByRole('checkbox').tap();
  await page.getByRole('button', { name: '提现试算' }).tap();
  await page.getByLabel('6 位资金密码').fill('135790');
  await page.getByRole('button', { name: '继续' }).tap();
  await page.getByRole('button', { name: '确认提现' }).tap();
  await expect(page.getByText('有一笔提现正在处理中')).toBeVisible();

  sandbox.control.reviewWithdrawal({ phone: demoPhones.provider, status: '3', reason: '户名不符' });
  await page.getByRole('button', { name: /提现记录/ }).tap();
  await expect(page.getByText('驳回原因：户名不符')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).last().tap();
  await expect(page.getByText('提现退回')).toBeVisible();
});

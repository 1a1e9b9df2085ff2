import type { Page } from '@playwright/test';
import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test, typePassword } from './app';

/** From the tabs to one of the pages behind "我的". */
async function openFromMe(page: Page, ...rows: RegExp[]) {
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap();
  for (const row of rows) await tap(page, row);
}

const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().tap();

test('a new password is the one to sign in with', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  await openFromMe(page, /^账号与安全/);
  await tap(page, /^登录密码/);
  await tap(page, '发送验证码');
  await page.getByLabel('短信验证码').fill('246810');
  await page.getByLabel('新密码', { exact: true }).fill('demo5678');
  await page.getByLabel('确认新密码').fill('demo5678');
  await tap(page, '确认设置');
  await expect(page.getByText('登录密码已更新，请重新登录')).toBeVisible();

  await typePassword(page, demoPhones.buyer, 'demo5678');
  await expect(page.getByRole('navigation')).toBeVisible();
});

test('two accounts live on one phone, and each opens with what is its own', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  await openFromMe(page, /^设置/, /^切换账号/);
  await tap(page, '添加账号');
  await tap(page, '去登录');
  await typePassword(page, demoPhones.provider);
  await expect(page.getByText('账号添加成功')).toBeVisible();

  await openFromMe(page, /^设置/, /^切换账号/);
  await expect(page.getByRole('button', { name: /南枝.*当前/ })).toBeDisabled();
  await tap(page, /阿豪/);
  await tap(page, '切换');
  await expect(page.getByText('账号切换成功')).toBeVisible();
  await openFromMe(page, /^账号与安全/);
  await expect(page.getByText('138****0001')).toBeVisible();
});

test('a reload while another account is being added changes nothing', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  await openFromMe(page, /^设置/, /^切换账号/);
  await tap(page, '添加账号');
  await tap(page, '去登录');
  await expect(page.getByRole('heading', { name: '切换账号' })).toBeHidden();
  await page.reload();
  await expect(page.getByRole('button', { name: /阿豪.*当前/ })).toBeVisible();
});

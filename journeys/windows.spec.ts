import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test, typePassword } from './app';

test('what one window does with the account happens in all of them', async ({ page, context, sandbox }) => {
  await signIn(page, sandbox);
  const other = await context.newPage();
  await other.goto(sandbox.world.origin);
  const me = other.getByRole('navigation').getByRole('button', { name: '我的' });
  await me.tap();
  await other.getByRole('button', { name: /^设置/ }).tap();

  await page.bringToFront();
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap();
  await page.getByRole('button', { name: /^设置/ }).tap();
  await page.getByRole('button', { name: '退出登录' }).tap();
  await page.getByRole('button', { name: '退出', exact: true }).tap();
  await expect(other.getByRole('button', { name: '账号密码登录' })).toBeVisible({ timeout: 20_000 });

  await typePassword(page, demoPhones.provider);
  await other.bringToFront();
  await me.tap();
  await expect(other.getByRole('heading', { name: '南枝' })).toBeVisible();
});

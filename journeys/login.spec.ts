import { demoPhones } from '../sandbox/accounts';
import { expect, signInByHand, test, typePassword } from './app';

test('the focus follows to the chosen form', async ({ page, sandbox }) => {
  await page.goto(sandbox.world.origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '账号密码登录' }).press('Enter');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: '返回' })).toBeFocused();
});

test('Back closes the consent dialog, then the form, also on the first page', async ({ page, sandbox }) => {
  await page.goto(sandbox.world.origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await page.getByRole('button', { name: '登 录' }).tap();
  const question = page.getByRole('dialog', { name: '请阅读并同意相关协议' });
  await expect(question).toBeVisible();
  await page.touchscreen.tap(195, 40);
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  await expect(page.getByLabel('账号 / 手机号')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible();
});

test('a login without a connection shows an error, and works once online', async ({
  page,
  context,
  sandbox,
}) => {
  await page.goto(sandbox.world.origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await expect(page.getByRole('heading', { name: '暂不支持本机号码一键登录' })).toBeVisible();
  await context.setOffline(true);
  await typePassword(page, demoPhones.buyer);
  await expect(page.getByText('设备网络未连接')).toBeVisible();
  await context.setOffline(false);
  await page.getByRole('button', { name: '登 录' }).tap();
  await expect(page.getByRole('navigation')).toBeVisible();
});

test('a reload keeps the session and the open page', async ({ page, sandbox }) => {
  await signInByHand(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap();
  await page.getByRole('button', { name: '设置' }).tap();
  await page.getByRole('button', { name: '切换账号' }).tap();
  await page.reload();
  await expect(page.getByRole('heading', { name: '切换账号' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: '设置' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('navigation').getByRole('button', { name: '我的' })).toBeVisible();
  await page.getByRole('navigation').getByRole('button', { name: '首页' }).tap();
  await expect(page.getByText('陪玩开黑')).toBeVisible();
});

test('the app starts with reduced motion', async ({ page, sandbox }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signInByHand(page, sandbox);
  await expect(page.getByText('陪玩开黑')).toBeVisible();
});

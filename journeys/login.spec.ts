import { expect, signIn, test } from './app';

test('Back leads from a form to the choice of ways, on the first page too', async ({ page, sandbox }) => {
  await page.goto(sandbox.world.origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await expect(page.getByLabel('账号 / 手机号')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible();
});

test('a reload keeps the session and the page that stood open', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  await page.getByRole('button', { name: '我的' }).tap();
  await page.getByRole('button', { name: '设置' }).tap();
  await page.getByRole('button', { name: '切换账号' }).tap();
  await page.reload();
  await expect(page.getByRole('heading', { name: '切换账号' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: '设置' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: '我的' })).toBeVisible();
  await page.getByRole('button', { name: '首页' }).tap();
  await expect(page.getByText('陪玩开黑')).toBeVisible();
});

test('a phone that asks for less motion gets in as well', async ({ page, sandbox }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signIn(page, sandbox);
  await expect(page.getByText('陪玩开黑')).toBeVisible();
});

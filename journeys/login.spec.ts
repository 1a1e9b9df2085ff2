import { expect, test } from './app';

test('Back leads from a form to the choice of ways, on the first page too', async ({ page, sandbox }) => {
  await page.goto(sandbox.world.origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await expect(page.getByLabel('账号 / 手机号')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: '账号密码登录' })).toBeVisible();
});

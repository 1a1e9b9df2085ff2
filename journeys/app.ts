import { test as base, type Page } from '@playwright/test';
import { demoPhones } from '../sandbox/accounts';
import type { Sandbox } from '../sandbox/server';
import { startSandbox } from '../sandbox/testing';

/** Journeys through the app as `vite build` left it. Each has a sandbox of its own. */
export const test = base.extend<{ sandbox: Sandbox }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the pattern
  sandbox: async ({}, use) => {
    const sandbox = await startSandbox({ withApp: true });
    await use(sandbox);
    await sandbox.stop();
  },
});

export { expect } from '@playwright/test';

/** Opens the app for the first time and signs one of the sandbox's people in. */
export async function signIn(page: Page, sandbox: Sandbox, phone: string = demoPhones.buyer) {
  const { origin } = sandbox.world;
  await page.context().grantPermissions(['notifications'], { origin });
  await page.goto(origin);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await page.getByLabel('账号 / 手机号').fill(phone);
  await page.getByLabel('请输入密码').fill('demo1234');
  await page
    .getByText('我已阅读并同意')
    .last()
    .tap({ position: { x: 5, y: 8 } });
  await page.getByRole('button', { name: '登 录' }).tap();
  await page.getByRole('navigation').waitFor();
}

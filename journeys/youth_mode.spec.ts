/*
 * Three browser tests of the 青少年模式 time limit, played through the real pages against a sandbox
 * whose rules and accounts the test controls. A test sets the rules, signs in, then changes the
 * buyer's remaining seconds on the sandbox side and makes the app look again, either by a paused
 * and resumed pair or by a reload. The order matters: the account must change before the app comes
 * back, or the lock text never appears.
 */
import type { Page } from '@playwright/test';
import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test } from './app';

/**
 * Taps one button per character, in order. The exact match keeps a digit from matching a longer
 * button name that contains it, and last() picks the latest match in the document when two pads
 * are present.
 */
async function enter(page: Page, digits: string) {
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).last().tap();
}

/**
 * The state travels as an argument because the callback runs in the browser and can't see
 * variables of the test process.
 */
const lifecycle = (page: Page, state: string) =>
  page.evaluate((next) => window.callApp('kelvaro/lifecycle', 'onStateChanged', next), state);

test("when a minor's time is up, only the guardian can unlock the app", async ({ page, sandbox }) => {
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '00:00', promptEnabled: true });
  await signIn(page, sandbox);
  // The prompt after the start, then the page it opens.
  await page.getByRole('dialog').getByRole('button', { name: '开启青少年模式' }).tap();
  await page.getByLabel('开启青少年模式').tap();
  await enter(page, '2468');
  await expect(page.getByText('请再次输入监护密码')).toBeVisible();
  await enter(page, '2468');
  await page.getByRole('button', { name: '关闭青少年模式' }).tap();
  await expect(page.getByText('请输入 4 位监护密码')).toBeVisible();

  await lifecycle(page, 'paused');
  sandbox.control.youthAccount({ phone: demoPhones.buyer, secondsLeft: 0 });
  await lifecycle(page, 'resumed');
  const lock = page.getByText('今日使用时长已达上限');
  await expect(lock).toBeVisible();
  // A code other than the 2468 set above must leave the lock in place and show the error on its
  // pad.
  await enter(page, '1111');
  await expect(page.getByTestId('minor-unlock-pad')).toContainText('监护密码错误');
  await enter(page, '2468');
  await expect(lock).toBeHidden();
  // The page opened before the lock is still there underneath, waiting for its own code.
  await expect(page.getByText('请输入 4 位监护密码')).toBeVisible();
});

test('a reload on an inner page does not lift the limits', async ({ page, sandbox }) => {
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '00:00' });
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap();
  await page.getByRole('button', { name: '设置' }).tap();
  await expect(page.getByText('退出当前账号并返回登录页')).toBeVisible();
  // The account changes after the settings page is on screen, so the lock has to come from the
  // reload itself.
  sandbox.control.youthAccount({ phone: demoPhones.buyer, forced: true, secondsLeft: 0 });
  await page.reload();
  await expect(page.getByText('今日使用时长已达上限')).toBeVisible();
});

test('a video pauses while the app is locked, and then continues', async ({ page, sandbox }) => {
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '00:00' });
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '社区' }).tap();
  await page.getByRole('button', { name: '视频' }).first().tap();
  // Reads the flag from the video element, and is polled because playback starts and stops some
  // time after the tap or the state change.
  const isPaused = () => page.locator('video').evaluate(({ paused }: HTMLVideoElement) => paused);
  await expect.poll(isPaused).toBe(false);

  // The order counts: the first pass locks and the second unlocks. Both leave secondsLeft at 0, so
  // forced alone decides, and its value is also the expected one for the lock text and for the
  // paused video.
  for (const forced of [true, false]) {
    await lifecycle(page, 'paused');
    sandbox.control.youthAccount({ phone: demoPhones.buyer, forced, secondsLeft: 0 });
    await lifecycle(page, 'resumed');
    await expect(page.getByText('今日使用时长已达上限')).toBeVisible({ visible: forced });
    await expect.poll(isPaused).toBe(forced);
  }
});

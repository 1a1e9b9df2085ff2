import type { Page } from '@playwright/test';
import { expect, openChat, signIn, test } from './app';

type Answers = Record<string, (args: never) => unknown>;

/**
 * Simulates an iPhone's web view. It cannot open windows or vibrate, and ignores clicks on file inputs after
 * a call to the native app. Methods missing in `answers` are unknown to the native app.
 */
async function enterShell(page: Page, answers: Answers) {
  await page.exposeFunction('askShell', async (name: string, args: never) =>
    name in answers ? { answer: await answers[name]!(args) } : undefined,
  );
  await page.addInitScript(() => {
    const { click } = HTMLInputElement.prototype;
    let hasAnswered = false;
    HTMLInputElement.prototype.click = function () {
      if (this.type !== 'file' || !hasAnswered) click.call(this);
    };
    window.open = () => null;
    Object.defineProperty(Navigator.prototype, 'vibrate', { value: undefined });
    globalThis.nativeShell = {
      platform: 'ios',
      async call(channel, method, args) {
        const { askShell } = window as unknown as {
          askShell: (name: string, args: unknown) => Promise<{ answer: unknown } | undefined>;
        };
        const response = await askShell(`${channel}.${method}`, args);
        hasAnswered = true;
        if (!response) throw { code: 'no_handler' };
        return response.answer;
      },
    };
  });
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('pictures can be picked in a native shell, whatever it answers', async ({ page, sandbox }) => {
  let photos: () => unknown = () => ({ photos: 'granted' });
  const ticks: unknown[] = [];
  await enterShell(page, {
    'kelvaro/permissions.check': () => 'denied',
    'kelvaro/permissions.request': () => photos(),
    'kelvaro/haptics.vibrate': (args) => ticks.push(args),
  });
  await openChat(page, sandbox);
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  await button('更多').tap();
  expect(ticks).toContainEqual({ strength: 'light' });

  // The first picker never reports that it was closed.
  for (const name of ['相册', '文件', '相册']) {
    const chooser = page.waitForEvent('filechooser');
    await button(name).tap();
    await chooser;
    await wait(1000);
  }

  const setTapExpired = (isExpired: boolean) =>
    // Waiting would not expire it, because Playwright's own calls count as user gestures.
    page.evaluate((isExpired) => {
      const value = isExpired ? { isActive: false } : undefined;
      Object.defineProperty(navigator, 'userActivation', { value, configurable: true });
    }, isExpired);
  const answerLate = async () => {
    await setTapExpired(true);
    return { photos: 'granted' };
  };
  const cases: [() => unknown, string][] = [
    [answerLate, '已允许访问，请再点一次'],
    [() => 'yes', '请允许访问权限后再选择'],
    [() => ({ photos: 'permanentlyDenied' }), '访问权限已被关闭'],
  ];
  for (const [answer, text] of cases) {
    photos = answer;
    await button('相册').tap();
    await expect(page.getByText(text)).toBeVisible();
    await setTapExpired(false);
  }
  await button('暂不').tap();

  photos = () => new Promise(() => {});
  await button('相册').tap();
  await wait(1000);
  const chooser = page.waitForEvent('filechooser');
  await button('文件').tap();
  await (await chooser).setFiles('journeys/fixtures/turned_photo.jpg');
  await expect(page.getByRole('log').getByText('turned_photo.jpg')).toBeVisible();
});

test('a forced update opens outside a native shell, and viewing a picture darkens the system bars', async ({
  page,
  sandbox,
}) => {
  const opened: string[] = [];
  let opens = false;
  await enterShell(page, {
    'kelvaro/links.open': ({ address }: { address: string }) => {
      opened.push(address);
      return opens;
    },
  });
  await openChat(page, sandbox);
  const bars = page.locator('meta[name=theme-color]');
  await page.getByRole('log').getByAltText('图片').last().tap();
  await expect(bars).toHaveAttribute('content', '#000');
  await page.getByRole('button', { name: '关闭' }).tap();
  await expect(bars).not.toHaveAttribute('content', '#000');

  sandbox.control.releaseUpdate({ latestVersion: '99.0.0', forceUpdate: true });
  await signIn(page, sandbox);
  const download = page.getByRole('button', { name: '直接下载安装包' });
  await download.tap();
  await expect(page.getByText('无法打开更新地址')).toBeVisible();
  opens = true;
  opened.length = 0;
  await download.tap();
  await expect.poll(() => opened).toEqual([expect.stringMatching(/^https?:/)]);
  await expect(page.getByText('需要更新后继续')).toBeVisible();
});

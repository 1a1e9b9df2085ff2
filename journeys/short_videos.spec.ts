import { expect, signIn, test } from './app';
import { touches } from './touches';

test('short videos play one at a time and pause on other tabs', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name });
  await tab('社区').tap();
  await page.getByRole('button', { name: /^星秀/ }).tap();
  const playing = () =>
    page
      .locator('video')
      .evaluateAll((players: HTMLVideoElement[]) =>
        players.filter(({ paused, currentTime }) => !paused && currentTime > 0).map(({ src }) => src),
      );
  /** Waits for the next video. Skips one that a slow machine cannot start in time. */
  const videoAfter = async (last?: string) => {
    let film: string | undefined;
    await expect
      .poll(async () => {
        const films = await playing();
        film = films[0];
        return films.length === 1 && film !== last;
      })
      .toBe(true);
    return film;
  };
  const first = await videoAfter();

  const { drag } = await touches(page);
  await drag({ x: 150, y: 640 }, 0, -480);
  const second = await videoAfter(first);
  await tab('首页').tap();
  await expect.poll(playing).toEqual([]);
  await tab('社区').tap();
  await expect.poll(playing).toEqual([second]);

  await drag({ x: 150, y: 640 }, 0, -480);
  await videoAfter(second);
});

test('the favourites open short videos, and a removed one loses its heart', async ({ page, sandbox }) => {
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap();
  await page.getByRole('button', { name: '我的收藏' }).tap();
  await page.getByRole('button', { name: '星秀 3' }).tap();
  await page.getByRole('button', { name: '取消收藏@弯弯' }).tap();
  await expect(page.getByRole('button', { name: '星秀 2' })).toBeVisible();
  await page.getByRole('button', { name: '@乔乔', exact: true }).tap();
  await expect(page.getByTestId('short-video-page-author').first()).toBeVisible();
});

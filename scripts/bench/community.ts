import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import { flingAndCountFrames, slowDown, tapAndMeasure } from './browser';

/** The feed with 2,000 moments and their pictures, scrolled fast, and the way into one of them. */
export async function measureFeed(
  page: Page,
  sandbox: Sandbox,
  print: (name: string, value: string) => void,
) {
  await page.route('**/app/community/page?*', async (route) => {
    const answer = await route.fetch();
    const { rows, ...envelope } = JSON.parse((await answer.text()).replace(/:(\d{16,})/g, ':"$1"'));
    const copies = Array.from({ length: 2000 }, (_, index) => ({
      ...rows[index % rows.length],
      id: `${index}`,
    }));
    await route.fulfill({ response: answer, json: { ...envelope, rows: copies, total: copies.length } });
  });
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '社区' }).tap();
  const cards = page.getByTestId('community-feed').getByRole('article');
  await cards.first().waitFor();

  const frames = await flingAndCountFrames(page);
  print('2,000 moments: cards built', `${await cards.count()}`);
  print('2,000 moments: frames over 20 ms', `${frames.late} of ${frames.all}`);

  const slowly = await slowDown(page, 4);
  const inSight = cards.nth(Math.floor((await cards.count()) / 2));
  const way = inSight.getByRole('button', { name: /^评论/ });
  const { ms, lost } = await tapAndMeasure(page, way, 'h1');
  print('From the tap on a moment to its page', `${ms.toFixed(0)} ms, ${lost} frames lost`);
  await slowly.detach();
}

import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import { fling, type Print, slowDown, tapAndMeasure } from './browser';

/** The feed with 2,000 moments and their pictures, scrolled fast, and the way into one of them. */
export async function measureFeed(page: Page, sandbox: Sandbox, print: Print) {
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

  print('2,000 moments', await fling(page));
  print('2,000 moments: cards built', `${await cards.count()}`);

  const slowly = await slowDown(page, 4);
  const inSight = cards.nth(Math.floor((await cards.count()) / 2));
  const comments = inSight.getByRole('button', { name: /^评论/ });
  print('From the tap on a moment to its page', await tapAndMeasure(page, comments, 'h1'));
  await slowly.detach();
}

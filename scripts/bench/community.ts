/*
 * Measures the community feed with an enlarged answer from the server. The answer must be changed
 * before the feed is first loaded. Scrolling comes first, at full speed, and only the opening of a
 * post is timed with the processor slowed down.
 */
import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import { changeAnswers, fling, manyOf, type Print, slowDown, tapAndMeasure } from './browser';

/** Scrolls fast through a feed of 2,000 posts with pictures, and opens one. */
export async function measureFeed(page: Page, sandbox: Sandbox, print: Print) {
  await changeAnswers(page, '**/app/community/page?*', (answer) => {
    const rows = manyOf(answer.rows);
    return { ...answer, rows, total: rows.length };
  });
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '社区' }).tap();
  const cards = page.getByTestId('community-feed').getByRole('article');
  await cards.first().waitFor();

  print('2,000 moments', await fling(page));
  print('2,000 moments: cards built', `${await cards.count()}`);

  const slowly = await slowDown(page, 4);
  // The middle one of the built cards, index 4 of 9 for example, since those at either end may lie
  // outside the screen.
  const inSight = cards.nth(Math.floor((await cards.count()) / 2));
  const comments = inSight.getByRole('button', { name: /^评论/ });
  print('From the tap on a moment to its page', await tapAndMeasure(page, comments, 'h1'));
  await slowly.detach();
}

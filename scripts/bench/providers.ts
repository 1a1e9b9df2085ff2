/*
 * Measures the home page, first with the sandbox's own providers and then with 2,000. The work at
 * rest is read before anything is tapped, since a visit could leave work behind. Here `timeToTap`
 * serves only to wait for a card, and its result is dropped.
 */
import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import {
  changeAnswers,
  fling,
  manyOf,
  measureMemory,
  type Print,
  slowDown,
  tapAndMeasure,
  timeToTap,
  workAtRest,
} from './browser';

/**
 * Matches the start of the test id, whatever follows it. Without `:not(hr)`, dividers with such an
 * id would be counted and tapped as cards.
 */
export const CARD = '[data-testid^=provider-card-]:not(hr)';

/** The idle home page, opening a provider, and the memory used after doing so fifty times. */
export async function measureProviders(page: Page, sandbox: Sandbox, print: Print) {
  await signIn(page, sandbox);
  await timeToTap(page, CARD);
  print('Home while nobody touches it', `${(await workAtRest(page)).toFixed(0)} ms of work a second`);

  const providers = page.locator(CARD);
  const slowly = await slowDown(page, 4);
  print("From the tap on a card to the provider's name", await tapAndMeasure(page, providers.nth(1), 'h1'));
  await page.goBack();
  // Ends the slowdown before the many visits, which are compared by memory and not by time.
  await slowly.detach();

  // Turns 0, 1, 2 and 3 open the cards 0, 1, 2 and 0. The back button has to disappear before the
  // next turn, or its wait could be satisfied by the page that is still closing.
  const visit = async (turn: number) => {
    await providers.nth(turn % 3).tap();
    await page.getByRole('button', { name: '返回', exact: true }).waitFor();
    await page.goBack();
    await page.getByRole('button', { name: '返回', exact: true }).waitFor({ state: 'detached' });
  };
  // Five turns open the cards 0, 1, 2, 0 and 1, so each has been loaded once before the first
  // reading.
  for (let turn = 0; turn < 5; turn++) await visit(turn);
  const before = await measureMemory(page);
  for (let turn = 0; turn < 50; turn++) await visit(turn);
  const after = await measureMemory(page);
  const grown = (name: keyof typeof before) => `${before[name].toFixed(0)} to ${after[name].toFixed(0)}`;
  print('50 providers opened and closed: MB in use', grown('megabytes'));
  print('50 providers opened and closed: nodes', grown('nodes'));
  print('50 providers opened and closed: listeners', grown('listeners'));
}

/** The home page with 2,000 providers. */
export async function measureManyProviders(page: Page, sandbox: Sandbox, print: Print) {
  await changeAnswers(page, '**/app/providers/page?*', (answer) => {
    const rows = manyOf(answer.rows, 'publicUserId');
    return { ...answer, rows, total: rows.length };
  });
  await signIn(page, sandbox);
  await timeToTap(page, CARD);
  print('2,000 providers', await fling(page));
  print('2,000 providers: cards built', `${await page.locator(CARD).count()}`);
}

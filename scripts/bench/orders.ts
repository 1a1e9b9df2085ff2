import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import { demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { flingAndCountFrames, slowDown, tapAndMeasure } from './browser';

/** A provider's list with 2,000 orders, and the way into one of them. */
export async function measureOrders(
  page: Page,
  sandbox: Sandbox,
  print: (name: string, value: string) => void,
) {
  await page.route('**/app/service-orders/page?*', async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ response: answer, body: manyOrders(await answer.text()) });
  });
  await signIn(page, sandbox, demoPhones.provider);
  await page.getByRole('navigation').getByText('我的').tap();
  await page.getByText('我的接单', { exact: true }).tap();
  const cards = page.getByRole('article');
  await cards.first().waitFor();

  const frames = await flingAndCountFrames(page);
  print('2,000 orders: cards built', `${await cards.count()}`);
  print('2,000 orders: frames over 20 ms', `${frames.late} of ${frames.all}`);

  const slowly = await slowDown(page, 4);
  const row = page.getByRole('button', { name: /^查看订单/ });
  const visible = row.nth(Math.floor((await row.count()) / 2));
  const { ms, lost } = await tapAndMeasure(page, visible, 'footer, h1');
  print('From the tap on an order to its page', `${ms.toFixed(0)} ms, ${lost} frames lost`);
  await slowly.detach();
}

/** Repeats the orders of an answer until there are 2,000, each with an id of its own. */
function manyOrders(text: string) {
  const { data, ...envelope } = JSON.parse(text.replace(/:(\d{16,})/g, ':"$1"'));
  const rows = Array.from({ length: 2000 }, (_, index) => ({
    ...data.rows[index % data.rows.length],
    id: `${index}`,
  }));
  return JSON.stringify({ ...envelope, data: { rows, nextCursor: null } });
}

/*
 * Measures three screens with many orders or offers: a provider's list, the hall and a chat. Each
 * measurement prepares its data before signing in, either by enlarging the server's answers or by
 * sending offers in the sandbox's world. It then taps its way to the screen, waits for a first
 * sign of the content and scrolls. The list and the hall are seen by the provider, the chat by the
 * buyer who receives the offers.
 */
import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import { demoPhones } from '../../sandbox/accounts';
import { accountWith } from '../../sandbox/control';
import { callProviders } from '../../sandbox/orders/hall/hall';
import { allOrders } from '../../sandbox/orders/orders';
import { sendOffer } from '../../sandbox/orders/quotes/changes';
import type { Sandbox } from '../../sandbox/server';
import { objectOf } from '../../src/core/values/readers';
import { changeAnswers, fling, manyOf, type Print, slowDown, tapAndMeasure } from './browser';

/** A provider's list of 2,000 orders, and opening one of them. */
export async function measureOrders(page: Page, sandbox: Sandbox, print: Print) {
  // The rest of the envelope is passed on as it came. A `nextCursor` of null marks the rows as the
  // last page, so there is no further one to ask for.
  await changeAnswers(page, '**/app/service-orders/page?*', ({ data, ...envelope }) => ({
    ...envelope,
    data: { rows: manyOf(objectOf(data).rows), nextCursor: null },
  }));
  await signIn(page, sandbox, demoPhones.provider);
  await page.getByRole('navigation').getByText('我的').tap();
  await page.getByText('待接单', { exact: true }).tap();
  const cards = page.getByRole('article');
  await cards.first().waitFor();

  print('2,000 orders', await fling(page));
  print('2,000 orders: cards built', `${await cards.count()}`);

  const slowly = await slowDown(page, 4);
  const row = page.getByRole('button', { name: /^查看订单/ });
  // Takes the middle of the built rows, as the first and the last may be out of sight.
  const visible = row.nth(Math.floor((await row.count()) / 2));
  print('From the tap on an order to its page', await tapAndMeasure(page, visible, 'footer, h1'));
  await slowly.detach();
}

/** The hall with 2,000 orders, opened from a notice. */
export async function measureHall(page: Page, sandbox: Sandbox, print: Print) {
  const { world } = sandbox;
  // Creates the notice that is tapped below. The world must contain an order with the status
  // HALL_OPEN.
  callProviders(world, allOrders(world).find(({ status }) => status === 'HALL_OPEN')!);
  await changeAnswers(page, '**/app/service-orders/hall', ({ data, ...envelope }) => ({
    ...envelope,
    data: manyOf(data),
  }));
  await signIn(page, sandbox, demoPhones.provider);
  await page.getByRole('navigation').getByText('消息').tap();
  await page.getByText('平台通知').first().tap();
  await page.getByText('接单大厅有新订单').first().tap();
  const cards = page.getByRole('article').filter({ hasText: '可抢单' });
  await cards.first().waitFor();

  print('The hall with 2,000 orders', await fling(page));
  print('The hall with 2,000 orders: cards built', `${await cards.count()}`);
}

/** A chat with 120 offers, each of which loads its state. */
export async function measureQuotes(page: Page, sandbox: Sandbox, print: Print) {
  const { world } = sandbox;
  const [buyer, issuer] = [accountWith(world, demoPhones.buyer), accountWith(world, demoPhones.provider)];
  // Reuses the offer of an order that this provider already has. Accounts are compared by
  // identity, so `issuer` has to be the object that the world itself holds.
  const { offer } = allOrders(world).find(({ provider }) => provider === issuer)!;
  for (let count = 0; count < 120; count++)
    sendOffer(world, { issuer, issuerType: 'PROVIDER', buyer, offer });
  let requests = 0;
  // Listens before signing in, so requests made while the chat opens are counted too. A request
  // counts once however many offers it asks about: 120 offers in groups of 20 would give 6.
  page.on('request', (request) => {
    if (request.url().includes('/card-states')) requests++;
  });
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByText('消息').tap();
  await page.getByTestId('conversations').getByText(issuer.nickname, { exact: true }).tap();
  // The text is part of an offer's state, so scrolling starts only after states have begun to
  // arrive.
  await page.getByTestId('im-order-quote-bubble').getByText('待支付').last().waitFor();

  print('120 offers in a chat', await fling(page, 12_000));
  print('120 offers in a chat: requests for their states', `${requests}`);
}

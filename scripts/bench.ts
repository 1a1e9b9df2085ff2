import type { BrowserContext, Page } from '@playwright/test';
import { build, preview } from 'vite';
import { signIn } from '../journeys/app';
import { demoPhones } from '../sandbox/accounts';
import { post } from '../sandbox/chat/posts';
import { accountWith } from '../sandbox/control';
import { startSandbox } from '../sandbox/testing';
import {
  agreeInAdvance,
  flingAndCountFrames,
  measureMemory,
  median,
  openPhone,
  scrollThrough,
  slowDown,
  tapAndMeasure,
  timeToTap,
  weighCode,
  workAtRest,
} from './bench/browser';
import { measureChat } from './bench/chat';
import { measureFeed } from './bench/community';
import { measureHall, measureOrders, measureQuotes } from './bench/orders';
import { measureShortVideos } from './bench/short_videos';

/** Prints ratios and counts, never a verdict: no two machines are alike. */
const RUNS = 5;
const print = (name: string, value: string) => console.log(`${name.padEnd(52)}${value}`);

async function serveBuilt(folder: string) {
  const configFile = `${folder}/vite.config.ts`;
  await build({ configFile, logLevel: 'error' });
  return preview({ configFile, preview: { port: 0, host: 'localhost', open: false } });
}

const addressOf = (server: Awaited<ReturnType<typeof preview>>) => server.resolvedUrls?.local[0] ?? '';

await build({ logLevel: 'error' });
const [empty, kit] = [await serveBuilt('scripts/bench/empty_page'), await serveBuilt('kit')];
const sandbox = await startSandbox({ withApp: true });
const app = sandbox.world.origin;
const phone = await openPhone();

async function onPhone(visit: (page: Page, context: BrowserContext) => Promise<void>) {
  const context = await phone.newContext();
  await visit(await context.newPage(), context);
  await context.close();
}

/** The middle of several first visits, on a processor slowed four times. */
async function timeOfVisit(url: string, selector: string, prepare?: (context: BrowserContext) => unknown) {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await onPhone(async (page, context) => {
      await prepare?.(context);
      await slowDown(page, 4);
      await page.goto(url, { waitUntil: 'commit' });
      times.push(await timeToTap(page, selector));
    });
  }
  return median(times);
}

const emptyTime = await timeOfVisit(addressOf(empty), 'button');
const timesEmpty = (ms: number) => `${(ms / emptyTime).toFixed(1)} times an empty React page`;

await onPhone(async (page, context) => {
  await agreeInAdvance(context);
  const weigh = weighCode(page);
  await page.goto(app);
  await timeToTap(page, 'button');
  print('JavaScript and CSS before signing in', `${((await weigh()) / 1024).toFixed(0)} kB`);
});
print('Time until signing in can begin', timesEmpty(await timeOfVisit(app, 'button', agreeInAdvance)));

await onPhone(async (page) => {
  await page.goto(`${addressOf(kit)}?section=lists`);
  await page.getByTestId('long-list').waitFor();
  const frames = await flingAndCountFrames(page);
  const rows = await page.getByTestId('long-list').locator('[data-testid=row]').count();
  print('A list of 10,000 rows: rows built', `${rows}`);
  print('A list of 10,000 rows: frames over 20 ms', `${frames.late} of ${frames.all}`);
});

const card = '[data-testid^=provider-card-]:not(hr)';
await onPhone(async (page, context) => {
  await signIn(page, sandbox);
  await timeToTap(page, card);

  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const next = await context.newPage();
    await slowDown(next, 4);
    await next.goto(app, { waitUntil: 'commit' });
    times.push(await timeToTap(next, card));
    await next.close();
  }
  print('Time until a provider can be tapped, on a later visit', timesEmpty(median(times)));

  print('Home while nobody touches it', `${(await workAtRest(page)).toFixed(0)} ms of work a second`);

  const providers = page.locator(card);
  const slowly = await slowDown(page, 4);
  const { ms, lost } = await tapAndMeasure(page, providers.nth(1), 'h1');
  print("From the tap on a card to the provider's name", `${ms.toFixed(0)} ms, ${lost} frames lost`);
  await page.goBack();
  await slowly.detach();

  const visit = async (turn: number) => {
    await providers.nth(turn % 3).tap();
    await page.getByRole('button', { name: '返回', exact: true }).waitFor();
    await page.goBack();
    await page.getByRole('button', { name: '返回', exact: true }).waitFor({ state: 'detached' });
  };
  for (let turn = 0; turn < 5; turn++) await visit(turn);
  const before = await measureMemory(page);
  for (let turn = 0; turn < 50; turn++) await visit(turn);
  const after = await measureMemory(page);
  const grown = (name: keyof typeof before) => `${before[name].toFixed(0)} to ${after[name].toFixed(0)}`;
  print('50 providers opened and closed: MB in use', grown('megabytes'));
  print('50 providers opened and closed: nodes', grown('nodes'));
  print('50 providers opened and closed: listeners', grown('listeners'));
});

await onPhone(async (page) => {
  await page.route('**/app/providers/page?*', async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ response: answer, body: manyProviders(await answer.text()) });
  });
  await signIn(page, sandbox);
  await timeToTap(page, card);
  const frames = await flingAndCountFrames(page);
  print('2,000 providers: cards built', `${await page.locator(card).count()}`);
  print('2,000 providers: frames over 20 ms', `${frames.late} of ${frames.all}`);
});

await onPhone((page) => measureChat(page, sandbox, print));
await onPhone((page) => measureFeed(page, sandbox, print));
await onPhone((page) => measureOrders(page, sandbox, print));
await onPhone((page) => measureHall(page, sandbox, print));
await onPhone((page) => measureQuotes(page, sandbox, print));
await onPhone((page) => measureShortVideos(page, sandbox, print));

await onPhone(async (page) => {
  const { imUserId: userId } = accountWith(sandbox.world, demoPhones.buyer);
  const write = (guest: number) =>
    post(sandbox.world, {
      from: { imUserId: `guest${guest}`, nickname: `访客 ${guest}`, avatar: '' },
      userId,
      content: { elemType: 1, elem: { text: '在吗？' } },
    });
  for (let guest = 0; guest < 2000; guest++) write(guest);
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
  const chats = page.getByTestId('conversations');
  await chats.getByText('在吗？').first().waitFor();
  await scrollThrough(chats);
  const writing = setInterval(() => write(Math.floor(Math.random() * 2000)), 100);
  const frames = await flingAndCountFrames(page);
  clearInterval(writing);
  print(
    '2,000 chats, ten messages a second: rows built',
    `${await chats.locator('[data-conversation]').count()}`,
  );
  print('2,000 chats, ten messages a second: frames over 20 ms', `${frames.late} of ${frames.all}`);
});

/** Repeats the first page of providers until there are 2,000, each with an id of its own. */
function manyProviders(text: string) {
  const { rows, ...envelope } = JSON.parse(text.replace(/:(\d{16,})/g, ':"$1"'));
  const copies = Array.from({ length: 2000 }, (_, index) => {
    return { ...rows[index % rows.length], publicUserId: `${index}` };
  });
  return JSON.stringify({ ...envelope, rows: copies, total: copies.length });
}

await phone.close();
await sandbox.stop();
await Promise.all([empty.close(), kit.close()]);

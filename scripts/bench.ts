/*
 * Builds the app and two helper sites, starts a sandbox and an emulated phone, and prints
 * measurements of the app. The builds finish before the browser opens, so they do not compete with
 * what is measured. The parts share the phone and the sandbox and run one after another, and
 * everything is closed at the end.
 */
import { build, preview } from 'vite';
import { startSandbox } from '../sandbox/testing';
import { fling, openPhone, type Print } from './bench/browser';
import { measureChat, measureConversations } from './bench/chat';
import { measureFeed } from './bench/community';
import { measureHall, measureOrders, measureQuotes } from './bench/orders';
import { measureManyProviders, measureProviders } from './bench/providers';
import { measureShortVideos } from './bench/short_videos';
import { measureStart } from './bench/start';

/** Prints only measurements, without limits to pass, since machines differ. */
const print: Print = (name, value) => console.log(`${name.padEnd(60)}${value}`);

async function serveBuilt(folder: string) {
  const configFile = `${folder}/vite.config.ts`;
  await build({ configFile, logLevel: 'error' });
  // Port 0 lets the system pick a free port, so the address has to be read from the running
  // server.
  const server = await preview({ configFile, preview: { port: 0, host: 'localhost', open: false } });
  return { address: server.resolvedUrls?.local[0] ?? '', close: () => server.close() };
}

await build({ logLevel: 'error' });
const [empty, kit] = [await serveBuilt('scripts/bench/empty_page'), await serveBuilt('kit')];
const sandbox = await startSandbox({ withApp: true });
const phone = await openPhone();

/**
 * The keys are the names accepted on the command line. `start` receives the phone itself, while
 * the others get the page of a single visit with fresh browser storage.
 */
const parts: Record<string, () => Promise<void>> = {
  start: () => measureStart(phone, sandbox, empty.address, print),
  list: () =>
    phone.visit(async (page) => {
      await page.goto(`${kit.address}?section=lists`);
      await page.getByTestId('long-list').waitFor();
      print('A list of 10,000 rows', await fling(page));
      // Counted after the scroll, to show how many of the 10,000 rows are in the page at that
      // point.
      const rows = await page.getByTestId('long-list').locator('[data-testid=row]').count();
      print('A list of 10,000 rows: rows built', `${rows}`);
    }),
  providers: () => phone.visit((page) => measureProviders(page, sandbox, print)),
  manyProviders: () => phone.visit((page) => measureManyProviders(page, sandbox, print)),
  chat: () => phone.visit((page) => measureChat(page, sandbox, print)),
  feed: () => phone.visit((page) => measureFeed(page, sandbox, print)),
  orders: () => phone.visit((page) => measureOrders(page, sandbox, print)),
  hall: () => phone.visit((page) => measureHall(page, sandbox, print)),
  quotes: () => phone.visit((page) => measureQuotes(page, sandbox, print)),
  films: () => phone.visit((page) => measureShortVideos(page, sandbox, print)),
  conversations: () => phone.visit((page) => measureConversations(page, sandbox, print)),
};

console.log(
  'The processor is slowed for the main thread only: work on other threads looks cheaper than on a phone.\n',
);

/**
 * Without arguments all parts run. With `start hall`, those two run in that order; each name must
 * be a key of `parts`.
 */
const named = process.argv.slice(2);
for (const name of named.length ? named : Object.keys(parts)) await parts[name]!();

// The browser goes first, so that no page still uses the servers when they stop.
await phone.close();
await sandbox.stop();
await Promise.all([empty.close(), kit.close()]);

/*
 * Measures how soon the app can be used, with an empty React page as the yardstick. One visit
 * weighs the code loaded before signing in. The next signs in, fills the store of pictures and
 * then keeps its context open, while three kinds of visit are timed in turn. The last one scrolls
 * and taps a plain page, which shows what the machine drops by itself.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import {
  agreeInAdvance,
  fling,
  median,
  type Phone,
  type Print,
  slowDown,
  tapAndMeasure,
  timeToTap,
  watchWork,
  weighCode,
} from './browser';
import { CARD } from './providers';

const RUNS = 7;

/** A list and an animated page without the app's code. Frames dropped here are due to the machine. */
const PLAIN_PAGE = `
  <style>
    body { margin: 0 }
    main { height: 100dvh; overflow: auto }
    p { height: 60px }
    button { position: fixed; inset: auto 0 0 }
    button + div { position: fixed; inset: 0; background: #eee; translate: 100%; transition: translate 0.35s }
    button:focus + div { translate: 0 }
  </style>
  <main>${'<p>有大神在吗？今晚想上分。</p>'.repeat(1000)}</main>
  <button onclick="document.body.append(document.createElement('h1'))">打开</button>
  <div></div>`;

/**
 * Compares the start of the app with an empty React page, and measures the dropped frames of a plain page.
 */
export async function measureStart(phone: Phone, sandbox: Sandbox, emptyPage: string, print: Print) {
  const app = sandbox.world.origin;

  await phone.visit(async (page, context) => {
    await agreeInAdvance(context);
    // Has to watch before the page is opened, or the first files would be missed.
    const weigh = weighCode(page);
    await page.goto(app);
    await timeToTap(page, 'button');
    print('JavaScript and CSS before signing in', `${((await weigh()) / 1024).toFixed(0)} kB`);
  });

  await phone.visit(async (page, signedIn) => {
    await signIn(page, sandbox);
    await timeToTap(page, CARD);
    await fillWithPictures(page);
    // An open page would compete for the processor with the timed ones. The context stays, and
    // with it the session and the pictures.
    await page.close();

    // The results come in the order of these functions. The first two go through `phone.visit`
    // each time, while the third opens its pages in the context that is already signed in.
    const [empty, signingIn, home] = await inTurns([
      () => phone.visit((_, context) => timeOfVisit(context, emptyPage, 'button')),
      () =>
        phone.visit(async (_, context) => {
          await agreeInAdvance(context);
          return timeOfVisit(context, app, 'button');
        }),
      () => timeOfVisit(signedIn, app, CARD),
    ]);
    // With 200 ms for the empty page, a visit of 600 ms is shown as 3.0 times. The empty page
    // itself gets 1.0.
    const beside = ({ ms, work }: Visit) =>
      `${ms.toFixed(0)} ms (${(ms / empty!.ms).toFixed(1)} times), ${work.toFixed(0)} ms of work`;
    print('An empty React page', beside(empty!));
    print('Time until signing in can begin', beside(signingIn!));
    print('Time until a provider can be tapped, on a later visit', beside(home!));
  });

  await phone.visit(async (page) => {
    await page.setContent(PLAIN_PAGE);
    await slowDown(page, 4);
    print('A plain list', await fling(page));
    print('A plain page that slides in', await tapAndMeasure(page, page.getByRole('button'), 'h1'));
  });
}

/** Adds 300 cached pictures, as on a phone in regular use. */
const fillWithPictures = (page: Page) =>
  page.evaluate(async () => {
    // Opened without a version, so the stores must already exist, or the transaction below would
    // throw. That is why the app runs first.
    const request = indexedDB.open('kelvaro');
    await new Promise((opened) => {
      request.onsuccess = opened;
    });
    const stores = ['media_entries', 'media_files'] as const;
    // One transaction covers both stores, so entries and files are saved together or not at all.
    // 300 files of 15,000 bytes make 4.5 MB.
    const filling = request.result.transaction(stores, 'readwrite');
    const [entries, files] = stores.map((name) => filling.objectStore(name));
    for (let count = 0; count < 300; count++) {
      const key = `global/avatar/url:http://localhost/${count}.webp`;
      const bytes = new ArrayBuffer(15_000);
      entries!.put({ key, size: bytes.byteLength, modified: Date.now() }, key);
      files!.put({ bytes, type: 'image/webp', name: `${count}.webp` }, key);
    }
    // `put` only queues a write. Without this wait, the page could be closed before the pictures
    // are stored.
    await new Promise((filled) => {
      filling.oncomplete = filled;
    });
    request.result.close();
  });

interface Visit {
  ms: number;
  /** Milliseconds that the page is busy until it is idle. */
  work: number;
}

/** The median of each kind of visit. They alternate, since the machine's speed varies. */
async function inTurns(visits: (() => Promise<Visit>)[]): Promise<Visit[]> {
  const made = visits.map((): Visit[] => []);
  // Each round makes one visit of each kind, so seven rounds of three kinds are 21 visits. They
  // are awaited one by one, since visits at the same time would slow each other down.
  for (let run = 0; run < RUNS; run++) {
    for (const [place, visit] of visits.entries()) made[place]!.push(await visit());
  }
  return made.map((all) => ({
    ms: median(all.map(({ ms }) => ms)),
    work: median(all.map(({ work }) => work)),
  }));
}

/** With the processor slowed down four times. */
async function timeOfVisit(context: BrowserContext, url: string, selector: string): Promise<Visit> {
  const page = await context.newPage();
  await slowDown(page, 4);
  const worked = await watchWork(page);
  // By default `goto` waits for the load event, and a button that can be tapped earlier would be
  // noticed too late.
  await page.goto(url, { waitUntil: 'commit' });
  const ms = await timeToTap(page, selector);
  // Leaves time for the work that follows the first possible tap, so that `work` includes it. `ms`
  // is already fixed.
  await page.waitForTimeout(1500);
  const work = await worked();
  await page.close();
  return { ms, work };
}

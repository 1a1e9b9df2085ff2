import { gzipSync } from 'node:zlib';
import { type BrowserContext, type CDPSession, chromium, type Locator, type Page } from '@playwright/test';

/** A phone in the hands of a benchmark: what it loads, how long it takes and what it keeps. */
export async function openPhone() {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--enable-precise-memory-info', '--js-flags=--expose-gc'],
  });
  const newContext = async () => {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
    });
    // What runs this script wraps named functions in a helper that the page does not have.
    await context.addInitScript('globalThis.__name = (named) => named');
    return context;
  };
  return { newContext, close: () => browser.close() };
}

/** The user has agreed before, so that the first page is the one that counts. */
export const agreeInAdvance = (context: BrowserContext) =>
  context.addInitScript(() =>
    localStorage.setItem('kelvaro.cache.global.privacy_consent_v1', '{"value":"granted","expiresAt":null}'),
  );

/** Adds up the JavaScript and CSS that a page loads, as a server sends it. */
export function weighCode(page: Page) {
  const sizes: Promise<number>[] = [];
  page.on('response', (response) => {
    if (/\.(js|css)(\?|$)/.test(response.url())) {
      sizes.push(response.body().then((body) => gzipSync(body).length));
    }
  });
  return async () => (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

export async function slowDown(page: Page, times: number): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: times });
  return session;
}

/**
 * Milliseconds from the start of the navigation until a finger on the element would reach it. The launch look, which
 * dissolves over the first page for half a second, takes no taps.
 */
export async function timeToTap(page: Page, selector: string): Promise<number> {
  const time = await page.waitForFunction((wanted) => {
    const element = [...document.querySelectorAll(wanted)].find((found) => found.checkVisibility());
    if (!element) return 0;
    const { x, y, width, height } = element.getBoundingClientRect();
    const hit = document.elementFromPoint(x + width / 2, y + height / 2);
    return element.contains(hit) ? performance.now() : 0;
  }, selector);
  return (await time.jsonValue()) as number;
}

export const median = (values: number[]) => [...values].sort((a, b) => a - b)[values.length >> 1] ?? 0;

/** What is left after the garbage is gone. */
export async function measureMemory(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();
  return { megabytes: usedSize / 2 ** 20, nodes, listeners: jsEventListeners };
}

/** The late frames among all that the page drew meanwhile. */
export async function countFrames(page: Page, during: () => Promise<unknown>) {
  await page.evaluate(() => {
    const frames: number[] = [];
    let last = performance.now();
    const note = (now: number) => {
      frames.push(now - last);
      last = now;
      requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
    Object.assign(window, { frames });
  });
  await during();
  const frames = await page.evaluate(() => (window as unknown as { frames: number[] }).frames);
  return { all: frames.length, late: frames.filter((ms) => ms > 20).length };
}

/** Flings through whatever scrolls under the middle of the screen: down, or up with a positive distance. */
export const flingAndCountFrames = (page: Page, yDistance = -12_000) =>
  countFrames(page, async () => {
    const session = await page.context().newCDPSession(page);
    await session.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 500,
      yDistance,
      speed: 4000,
      // The same made of touches moves no list whose rows listen to the finger.
      gestureSourceType: 'mouse',
    });
    await session.detach();
  });

/** Goes down a list until no further page comes, and back to its top. */
export const scrollThrough = (list: Locator) =>
  list.evaluate(async (element) => {
    const rest = () => new Promise((resolve) => setTimeout(resolve, 400));
    for (let height = 0; height !== element.scrollHeight; await rest()) {
      height = element.scrollHeight;
      element.scrollTop = height;
    }
    element.scrollTop = 0;
    await rest();
  });

/** Taps, and gives the milliseconds until a new element of this kind is there and the frames lost meanwhile. */
export async function tapAndMeasure(page: Page, target: Locator, selector: string) {
  const measured = page.evaluate(async (wanted) => {
    const before = document.querySelectorAll(wanted).length;
    await new Promise((tapped) => addEventListener('click', tapped, { once: true, capture: true }));
    const start = performance.now();
    let [last, lost, seenAfter] = [start, 0, 0];
    while (!seenAfter || last - start < 500) {
      const now = await new Promise<number>(requestAnimationFrame);
      lost += Math.max(0, Math.round(((now - last) * 60) / 1000) - 1);
      last = now;
      if (!seenAfter && document.querySelectorAll(wanted).length > before)
        seenAfter = Math.max(1, now - start);
    }
    return { ms: seenAfter, lost };
  }, selector);
  await target.tap();
  return measured;
}

/** How many milliseconds of each second the page works while nobody touches it. */
export async function workAtRest(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const worked = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000;
  };
  const seconds = 3;
  const before = await worked();
  await page.waitForTimeout(seconds * 1000);
  const after = await worked();
  await session.detach();
  return (after - before) / seconds;
}

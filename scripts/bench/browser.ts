import { gzipSync } from 'node:zlib';
import { type BrowserContext, type CDPSession, chromium, type Locator, type Page } from '@playwright/test';
import { readJson } from '../../src/core/network/json';
import type { JsonObject } from '../../src/core/values/readers';

/** Opens a browser that emulates a phone. */
export async function openPhone() {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    // Playwright requests the initiator of each request. Without the last flag, the browser would parse the
    // start file again for that.
    args: ['--enable-precise-memory-info', '--js-flags=--expose-gc --no-enable-lazy-source-positions'],
  });
  /** Visits the app as a new user. */
  const visit = async <T>(use: (page: Page, context: BrowserContext) => Promise<T>): Promise<T> => {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
    });
    // The tool that runs this script wraps named functions in a helper, which is missing in the page.
    await context.addInitScript('globalThis.__name = (named) => named');
    const result = await use(await context.newPage(), context);
    await context.close();
    return result;
  };
  return { visit, close: () => browser.close() };
}

export type Phone = Awaited<ReturnType<typeof openPhone>>;

export type Print = (name: string, value: string) => void;

/** Skips the privacy notice. */
export const agreeInAdvance = (context: BrowserContext) =>
  context.addInitScript(() =>
    localStorage.setItem('kelvaro.cache.global.privacy_consent_v1', '{"value":"granted","expiresAt":null}'),
  );

/** Sums up the compressed JavaScript and CSS that a page loads. */
export function weighCode(page: Page) {
  const sizes: Promise<number>[] = [];
  page.on('response', (response) => {
    if (/\.(js|css)(\?|$)/.test(response.url())) {
      sizes.push(response.body().then((body) => gzipSync(body).length));
    }
  });
  return async () => (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

/** Changes the backend's answers to these requests. */
export const changeAnswers = (page: Page, url: string, change: (answer: JsonObject) => object) =>
  page.route(url, async (route) => {
    const response = await route.fetch();
    const json = change(readJson(await response.text()) as JsonObject);
    await route.fulfill({ response, json });
  });

/** Repeats the rows of a list up to 2,000, with unique ids. */
export const manyOf = (rows: unknown, id = 'id') =>
  Array.from({ length: 2000 }, (_, index) => ({
    ...(rows as object[])[index % (rows as object[]).length],
    [id]: `${index}`,
  }));

export async function slowDown(page: Page, times: number): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: times });
  return session;
}

/** Evaluates a function in the page without Playwright's own scripts, which take time on a throttled page. */
async function ask<Wanted, Answer>(
  page: Page,
  question: (wanted: Wanted) => Promise<Answer>,
  wanted: Wanted,
): Promise<Answer> {
  const session = await page.context().newCDPSession(page);
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${question})(${JSON.stringify(wanted)})`,
    awaitPromise: true,
    returnByValue: true,
  });
  await session.detach();
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  return result.value;
}

/**
 * Milliseconds from the start of the navigation until the element can be tapped. The splash screen ignores
 * taps while it fades out.
 */
export const timeToTap = (page: Page, selector: string): Promise<number> =>
  ask(
    page,
    async (wanted) => {
      const canBeTapped = () => {
        const element = [...document.querySelectorAll(wanted)].find((found) => found.checkVisibility());
        if (!element) return false;
        const { x, y, width, height } = element.getBoundingClientRect();
        return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
      };
      while (!canBeTapped()) await new Promise(requestAnimationFrame);
      return performance.now();
    },
    selector,
  );

/** The time at which the last of these elements contains the text. */
export const timeOfText = (page: Page, selector: string, text: string): Promise<number> =>
  ask(
    page,
    async ([selector, text]) => {
      const isThere = () => [...document.querySelectorAll(selector)].at(-1)?.textContent.includes(text);
      while (!isThere()) await new Promise(requestAnimationFrame);
      return Date.now();
    },
    [selector, text] as const,
  );

export const median = (values: number[]) => [...values].sort((a, b) => a - b)[values.length >> 1] ?? 0;

/** The memory in use after garbage collection. */
export async function measureMemory(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();
  return { megabytes: usedSize / 2 ** 20, nodes, listeners: jsEventListeners };
}

/** An entry of Chromium's trace. The page and the browser can each report the same frame. */
interface FrameReport {
  name: string;
  pid: number;
  args: { frame_reporter?: { frame_source: number; frame_sequence: number; state: string } };
}

/**
 * Counts the frames that were dropped, and the milliseconds that the page was busy. The browser animates and
 * scrolls on its own, so a busy page need not drop frames.
 */
export async function watchScreen(page: Page, during: () => Promise<unknown>): Promise<string> {
  const browser = page.context().browser()!;
  const worked = await watchWork(page);
  await browser.startTracing(page, { categories: ['-*', 'disabled-by-default-devtools.timeline.frame'] });
  await during();
  const trace = await browser.stopTracing();
  const work = await worked();
  const isShown = new Map<string, boolean>();
  for (const { name, pid, args } of JSON.parse(`${trace}`).traceEvents as FrameReport[]) {
    const report = name === 'PipelineReporter' && args.frame_reporter;
    if (!report || report.state === 'STATE_NO_UPDATE_DESIRED') continue;
    const frame = `${pid}/${report.frame_source}/${report.frame_sequence}`;
    isShown.set(frame, isShown.get(frame) || report.state.startsWith('STATE_PRESENTED'));
  }
  const missing = [...isShown.values()].filter((shown) => !shown).length;
  return `${missing} of ${isShown.size} frames missing, ${work.toFixed(0)} ms of work`;
}

/** Scrolls fast in the middle of the screen: down, or up with a positive distance. */
export const fling = (page: Page, yDistance = -12_000) =>
  watchScreen(page, async () => {
    const session = await page.context().newCDPSession(page);
    await session.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 500,
      yDistance,
      speed: 4000,
      // Simulated touches would not scroll lists whose rows have gestures.
      gestureSourceType: 'mouse',
    });
    await session.detach();
  });

/** Scrolls down until all pages of a list are loaded, and back to its top. */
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

/** Taps, and returns the milliseconds until a new matching element appears, and the dropped frames. */
export async function tapAndMeasure(page: Page, target: Locator, selector: string): Promise<string> {
  let ms = 0;
  const frames = await watchScreen(page, async () => {
    const seen = ask(
      page,
      async (wanted) => {
        const before = document.querySelectorAll(wanted).length;
        await new Promise((tapped) => addEventListener('click', tapped, { once: true, capture: true }));
        const start = performance.now();
        while (document.querySelectorAll(wanted).length <= before) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      },
      selector,
    );
    await target.tap();
    ms = await seen;
    await page.waitForTimeout(500);
  });
  return `${ms.toFixed(0)} ms, ${frames}`;
}

/** Measures the milliseconds that the page is busy, independent of other processes. */
export async function watchWork(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const total = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000;
  };
  const before = await total();
  return async () => {
    const after = await total();
    await session.detach();
    return after - before;
  };
}

/** The milliseconds per second that the page is busy without any input. */
export async function workAtRest(page: Page): Promise<number> {
  const seconds = 3;
  const worked = await watchWork(page);
  await page.waitForTimeout(seconds * 1000);
  return (await worked()) / seconds;
}

/*
 * Measures how quickly the next film plays after a swipe, and how memory grows over many films.
 * Each round lets the current film play for a while, swipes and notes the time. The memory is read
 * again after the fifth swipe, so the reported growth covers the remaining 95.
 */
import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import type { Sandbox } from '../../sandbox/server';
import { measureMemory, median, type Print } from './browser';

const VIDEOS = 100;

/** Swipes through a hundred short videos. */
export async function measureShortVideos(page: Page, sandbox: Sandbox, print: Print) {
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '社区' }).tap();
  await page.getByRole('button', { name: /^星秀/ }).tap();
  await page.getByTestId('short-videos').waitFor();
  const times: number[] = [];
  let before = await measureMemory(page);
  for (let film = 0; film < VIDEOS; film++) {
    // The current film must be playing by the time of the swipe, because that is how
    // `swipeAndMeasure` recognises it.
    await page.waitForTimeout(600);
    times.push(await swipeAndMeasure(page));
    if (film === 4) before = await measureMemory(page);
  }
  const after = await measureMemory(page);
  print('From the swipe to the first picture of the next film', `${median(times).toFixed(0)} ms`);
  const grown = (name: keyof typeof before) => `${before[name].toFixed(0)} to ${after[name].toFixed(0)}`;
  print(`${VIDEOS} films: MB in use`, grown('megabytes'));
  print(`${VIDEOS} films: nodes`, grown('nodes'));
}

/** Milliseconds from the end of a swipe until the next video plays. */
async function swipeAndMeasure(page: Page): Promise<number> {
  // Not awaited yet: the page has to note the current film and start looking before the gesture
  // moves it away.
  const seen = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // Collected only once, so the next film's player must already be in the page before the
        // swipe.
        const players = [...document.querySelectorAll('video')];
        const last = players.find((player) => !player.paused);
        const start = performance.now();
        const look = () => {
          // `paused` turns false as soon as playing is requested. Only a time above zero shows
          // that the film has moved on.
          const next = players.find((player) => player !== last && !player.paused && player.currentTime > 0);
          // Gives up after ten seconds with the time that has passed, so a film that doesn't start
          // counts as about 10,000 ms and doesn't block the run.
          if (next || performance.now() - start > 10_000) resolve(performance.now() - start);
          else requestAnimationFrame(look);
        };
        look();
      }),
  );
  const session = await page.context().newCDPSession(page);
  // A negative distance scrolls down. At 3,000 pixels a second, the 480 pixels take about 0.16
  // seconds.
  await session.send('Input.synthesizeScrollGesture', { x: 150, y: 600, yDistance: -480, speed: 3000 });
  await session.detach();
  return seen;
}

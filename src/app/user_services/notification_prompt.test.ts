import { when } from 'mobx';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { globalCache } from '@/core/storage/cache_store';
import { push, replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { pages } from '../navigation/pages';
import { promptForNotifications } from './notification_prompt';
import { promptOverShell } from './questions';

const HOUR = 3_600_000;
const DENIED = 'permanentlyDenied';

/** The simulated permission before and after the system's prompt. */
let phone: { before: string; after?: string };
const asked = vi.fn();

beforeAll(() => replaceAll(pages.mainShell));

/** Runs the prompt and answers the guide to the settings, if it opens. Returns whether it opened. */
async function start(answer = false) {
  const prompt = promptForNotifications();
  await Promise.race([prompt, when(() => stack.open.length > 1)]);
  const [, guide] = stack.open;
  guide?.close(answer);
  await prompt;
  return guide !== undefined;
}

beforeEach(() => {
  globalCache.remove('notification_permission_prompt_v2');
  globalCache.remove('notification_authorization_attempted_v1');
  asked.mockClear();
  vi.useFakeTimers({ toFake: ['Date'] });
  globalThis.nativeShell = {
    call: async (_channel, method) => {
      if (method === 'check') return phone.before;
      if (method === 'request') return { notification: asked() ?? phone.after };
      if (method === 'openNotificationSettings') return true;
      throw { code: 'no_handler' };
    },
  };
});
afterEach(() => {
  vi.useRealTimers();
  globalThis.nativeShell = undefined;
});

test('the system asks first, and a day after a refusal the app offers to open the settings', async () => {
  phone = { before: 'denied', after: 'denied' };
  expect([await start(), asked.mock.calls.length]).toEqual([false, 1]);
  expect([await start(), asked.mock.calls.length]).toEqual([false, 1]);
  vi.advanceTimersByTime(24 * HOUR);
  expect([await start(), asked.mock.calls.length]).toEqual([true, 1]);
});

test.each([
  ['a day', true, 24],
  ['three days', false, 72],
])('the guide is paused for %s after the answer %s', async (_, answer, hours) => {
  phone = { before: DENIED };
  expect(await start(answer)).toBe(true);
  vi.advanceTimersByTime(hours * HOUR - 1);
  expect(await start()).toBe(false);
  vi.advanceTimersByTime(1);
  expect(await start()).toBe(true);
});

test('a wrong clock does not pause the guide for years', async () => {
  phone = { before: DENIED };
  vi.setSystemTime(new Date(2040, 0, 1));
  expect(await start()).toBe(true);
  vi.setSystemTime(new Date(2026, 0, 1));
  expect(await start()).toBe(true);
});

test('a prompt waits for the previous one, and until nothing covers the main shell', async () => {
  const said: string[] = [];
  const say = (text: string) => async () => void said.push(text);
  void push(pages.search);
  const first = promptOverShell(async () => {
    said.push('first');
    await push(pages.settings);
  });
  const second = promptOverShell(say('second'));
  await Promise.resolve();
  expect(said).toEqual([]);
  stack.top?.close();
  await when(() => stack.open.length > 1);
  expect(said).toEqual(['first']);
  stack.top?.close();
  await Promise.all([first, second]);
  expect(said).toEqual(['first', 'second']);
});

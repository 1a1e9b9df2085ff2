import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const HOUR = 3_600_000;
const DENIED = 'permanentlyDenied';

/** What the phone says before and after it asked the user. */
let phone: { before: string; after?: string };
const asked = vi.fn();

/** A new start of the app. Answers the guide, if there is one, and tells whether there was. */
async function start(answer = false) {
  vi.resetModules();
  const { promptForNotifications } = await import('./notification_prompt');
  const { stack } = await import('@/ui_kit/navigation/stack');
  const prompt = promptForNotifications(() => true);
  await Promise.race([prompt, vi.waitUntil(() => stack.top)]);
  const { top } = stack;
  top?.close(answer);
  await prompt;
  return top !== undefined;
}

beforeEach(() => {
  localStorage.clear();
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

test('the system asks first; a day after a refusal the app shows the way to the settings', async () => {
  phone = { before: 'denied', after: 'denied' };
  expect([await start(), asked.mock.calls.length]).toEqual([false, 1]);
  expect([await start(), asked.mock.calls.length]).toEqual([false, 1]);
  vi.advanceTimersByTime(24 * HOUR);
  expect([await start(), asked.mock.calls.length]).toEqual([true, 1]);
});

test.each([
  ['a day', true, 24],
  ['three days', false, 72],
])('the guide rests for %s when the answer was %s', async (_, answer, hours) => {
  phone = { before: DENIED };
  expect(await start(answer)).toBe(true);
  vi.advanceTimersByTime((hours - 1) * HOUR);
  expect(await start()).toBe(false);
  vi.advanceTimersByTime(HOUR);
  expect(await start()).toBe(true);
});

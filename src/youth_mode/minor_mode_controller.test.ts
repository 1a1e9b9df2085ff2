import { when } from 'mobx';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import { lifecycle } from '@/platform/lifecycle';
import { demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { minorMode } from './minor_mode_controller';
import type { MinorModeStatus } from './minor_mode_status';

const phone = demoPhones.buyer;
let sandbox: Sandbox;

beforeAll(async () => {
  sandbox = await connectSandbox();
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '00:00' });
});
afterAll(() => sandbox.stop());

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  lifecycle.state = 'resumed';
  await signIn(phone);
});
afterEach(async () => {
  await session.discardSession();
  vi.useRealTimers();
});

const { setTimeout: realTimeout } = globalThis;
const reallyWait = (ms: number) => new Promise((resolve) => realTimeout(resolve, ms));
const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);
const status = (state: Partial<MinorModeStatus>) =>
  when(() =>
    Object.entries(state).every(([key, value]) => minorMode.status[key as keyof MinorModeStatus] === value),
  );

test('only time in front of the app counts, and an unexplained gap counts little', async () => {
  await minorMode.enable('2468', '2468');
  pass(45);
  lifecycle.state = 'paused';
  await status({ usedSeconds: 45 });
  pass(3600);
  lifecycle.state = 'resumed';
  await minorMode.refresh();
  expect(minorMode.status.usedSeconds).toBe(45);

  pass(60);
  await status({ usedSeconds: 105 });
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 600_000);
  lifecycle.state = 'paused';
  await status({ usedSeconds: 195 });
});

test('the app locks when the time is up and opens for the guardian alone', async () => {
  sandbox.control.youthAccount({ phone, secondsLeft: 30 });
  await minorMode.refresh();
  expect(minorMode.isLocked).toBe(false);
  pass(31);
  await status({ lockReason: 'dailyLimit' });
  expect(minorMode.isLocked).toBe(true);

  await expect(minorMode.unlock('1111')).rejects.toThrow('监护密码错误');
  expect(minorMode.isLocked).toBe(true);
  await minorMode.unlock('2468');
  expect(minorMode.isLocked).toBe(false);
});

test('a question asked before the guardian unlocked cannot lock the app again', async () => {
  sandbox.control.moveClock({ ms: 3_600_000 });
  sandbox.control.youthAccount({ phone, secondsLeft: 0 });
  await minorMode.refresh();
  expect(minorMode.isLocked).toBe(true);

  const { fetch } = globalThis;
  let deliver = () => {};
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await fetch(...request);
    await new Promise<void>((resolve) => {
      deliver = resolve;
    });
    return answer;
  });
  const early = minorMode.refresh();
  await reallyWait(50);
  await minorMode.unlock('2468');
  deliver();
  await early;
  expect(minorMode.isLocked).toBe(false);
});

test('limits that could not be read at first are read a minute later', async () => {
  sandbox.control.refuse({ path: '/app/minor/status', times: 1 });
  await expect(minorMode.refresh()).rejects.toThrow();
  expect(minorMode.status.enabled).toBe(false);
  pass(60);
  await status({ enabled: true });
});

test('an answer for someone who has signed out meanwhile counts for nobody', async () => {
  const refreshed = minorMode.refresh();
  await session.discardSession();
  await refreshed;
  expect([minorMode.hasStatus, minorMode.status.enabled]).toEqual([false, false]);
});

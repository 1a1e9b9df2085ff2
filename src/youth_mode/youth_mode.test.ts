import { when } from 'mobx';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ownAccountChanges } from '@/core/session/current_user';
import { session } from '@/core/session/session';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { lifecycle } from '@/platform/lifecycle';
import { demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { youthMode } from './youth_mode';
import { forbidInYouthMode } from './youth_mode_gate';
import type { YouthModeStatus } from './youth_mode_status';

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

const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);
const status = (state: Partial<YouthModeStatus>) =>
  when(() =>
    Object.entries(state).every(([key, value]) => youthMode.status[key as keyof YouthModeStatus] === value),
  );

test('only time in the foreground counts, and an unexplained gap is capped', async () => {
  await youthMode.enable('2468', '2468');
  pass(45);
  lifecycle.state = 'paused';
  await status({ usedSeconds: 45 });
  pass(3600);
  lifecycle.state = 'resumed';
  await youthMode.refresh();
  expect(youthMode.status.usedSeconds).toBe(45);

  pass(60);
  await status({ usedSeconds: 105 });
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 600_000);
  lifecycle.state = 'paused';
  await status({ usedSeconds: 195 });
});

test('the app locks when the time is up, and only the guardian can unlock it', async () => {
  sandbox.control.youthAccount({ phone, secondsLeft: 30 });
  await youthMode.refresh();
  expect(youthMode.isLocked).toBe(false);
  sandbox.control.refuse({ path: '/app/minor/heartbeat' });
  const before = youthMode.status;
  pass(31);
  await when(() => youthMode.status !== before);
  pass(2);
  await status({ lockReason: 'dailyLimit' });
  expect(youthMode.isLocked).toBe(true);

  await expect(youthMode.unlock('1111')).rejects.toThrow('监护密码错误');
  expect(youthMode.isLocked).toBe(true);
  loseNextAnswer('/minor/unlock'); // the unlock counts although its response is lost
  await youthMode.unlock('2468');
  expect(youthMode.isLocked).toBe(false);
});

test('a status requested before the unlock cannot lock the app again', async () => {
  sandbox.control.moveClock({ ms: 3_600_000 });
  sandbox.control.youthAccount({ phone, secondsLeft: 0 });
  await youthMode.refresh();
  expect(youthMode.isLocked).toBe(true);

  const { fetch } = globalThis;
  const arrived: (() => void)[] = [];
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await fetch(...request);
    await new Promise<void>((deliver) => arrived.push(deliver));
    return answer;
  });
  const early = youthMode.refresh();
  await vi.waitUntil(() => arrived.length);
  await youthMode.unlock('2468');
  arrived[0]!();
  await early;
  expect(youthMode.isLocked).toBe(false);
});

test('stored limits apply from the start, and a failed status request is retried within seconds', async () => {
  sandbox.control.youthAccount({ phone, forced: true });
  await youthMode.refresh();
  await session.discardSession();
  expect(youthMode.status.enabled).toBe(false);

  await signIn(phone);
  sandbox.control.youthAccount({ phone, forced: false });
  sandbox.control.refuse({ path: '/app/minor/status', times: 1 });
  await expect(youthMode.refresh()).rejects.toThrow();
  expect(youthMode.status).toMatchObject({ enabled: true, forced: true });
  pass(2);
  await status({ forced: false });
});

test('a limit that was reached during use applies again right after a reload', async () => {
  sandbox.control.moveClock({ ms: 3_600_000 });
  sandbox.control.youthAccount({ phone, forced: true, secondsLeft: 20 });
  await youthMode.refresh();
  pass(22);
  await status({ lockReason: 'dailyLimit' });
  await session.discardSession();
  expect(youthMode.isLocked).toBe(false);

  await signIn(phone);
  sandbox.control.refuse({ path: '/app/minor/status' });
  await expect(youthMode.refresh()).rejects.toThrow();
  expect(youthMode.isLocked).toBe(true);
  sandbox.control.youthAccount({ phone, forced: false, secondsLeft: 600 });
});

test('a guardian password that did not arrive is not reported as set, though youth mode is forced', async () => {
  await signIn(demoPhones.newcomer);
  sandbox.control.youthAccount({ phone: demoPhones.newcomer, forced: true });
  await youthMode.refresh();
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await expect(youthMode.enable('2468', '2468')).rejects.toThrow('服务暂时不可用');
});

test('a response for a user who has signed out is ignored', async () => {
  const refreshed = youthMode.refresh();
  await session.discardSession();
  await refreshed;
  expect([youthMode.hasStatus, youthMode.status.enabled]).toEqual([false, false]);
});

test.each([
  ['a guardian on another phone', () => pass(600)],
  ['the real name', () => ownAccountChanges.notify()],
])('youth mode switched on by %s applies without a restart', async (_, happen) => {
  await youthMode.refresh();
  sandbox.control.youthAccount({ phone, forced: true });
  happen();
  await status({ enabled: true });
  expect(() => forbidInYouthMode('关注')).toThrow('青少年模式下暂不支持关注');
  sandbox.control.youthAccount({ phone, forced: false });
});

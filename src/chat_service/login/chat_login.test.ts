import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import type { LoginEvents } from '@/platform/chat_sdk/records';
import { lifecycle } from '@/platform/lifecycle';
import { protectedStore } from '@/platform/storage';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { ChatLogin } from './chat_login';

let sandbox: Sandbox;
let ended: string[];
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  ended = [];
});
afterEach(() => vi.useRealTimers());

/** A simulated chat service that answers logins with these codes, and then with success. */
function scriptedSdk(codes: number[]) {
  const logins: string[] = [];
  const heard: { on?: LoginEvents } = {};
  const done = async () => ({ code: 0, desc: '' });
  const sdk = {
    init: async (_: number, on: LoginEvents) => {
      heard.on = on;
      return { code: 0, desc: '', data: true };
    },
    login: async (_: string, userSig: string) => {
      logins.push(userSig);
      return { code: codes.shift() ?? 0, desc: '' };
    },
    logout: done,
    release: done,
  };
  return { sdk, logins, heard };
}

function startLogin(sdk: ReturnType<typeof scriptedSdk>['sdk'], renew: () => Promise<boolean>) {
  const login = new ChatLogin(sdk, renew);
  login.start((reason) => ended.push(reason));
  return login;
}

test('simultaneous requests share one login, and a new signature logs in again', async () => {
  await signIn();
  const { sdk, logins } = scriptedSdk([]);
  const login = startLogin(sdk, async () => false);
  await Promise.all([login.request(), login.request()]);
  await login.request();
  expect(login.state).toBe('online');
  expect(logins).toHaveLength(1);

  await session.saveRefreshedSession({ ...session.tokens!, userSig: 'newer' });
  await vi.waitUntil(() => logins.length === 2);
  expect(logins[1]).toBe('newer');

  await session.discardSession();
  expect(login.state).toBe('offline');
});

test('an expired signature is renewed once, and the session ends if that does not help', async () => {
  await signIn();
  const { sdk, logins } = scriptedSdk([70001, 0]);
  const renew = vi.fn(async () => {
    await session.saveRefreshedSession({ ...session.tokens!, userSig: 'renewed' });
    return true;
  });
  const login = startLogin(sdk, renew);
  await login.request();
  expect(login.state).toBe('online');
  expect(logins.at(-1)).toBe('renewed');

  const hopeless = startLogin(scriptedSdk([70001, 70001]).sdk, renew);
  await expect(hopeless.request()).rejects.toThrow();
  await vi.waitUntil(() => ended.length);
  expect(ended).toEqual(['expired']);
  expect(renew).toHaveBeenCalledTimes(2);
  expect(session.hasCompleteSession()).toBe(false);
});

test('a failed login is retried with growing delays', async () => {
  await signIn();
  const { sdk, logins } = scriptedSdk(Array(6).fill(20004));
  const login = startLogin(sdk, async () => false);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await expect(login.request()).rejects.toThrow();
  for (const [tries, seconds] of [5, 15, 30, 60, 120, 120].entries()) {
    expect(login.state).toBe('error');
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(logins).toHaveLength(tries + 1);
    await vi.advanceTimersByTimeAsync(1);
    expect(logins).toHaveLength(tries + 2);
  }
  expect(login.state).toBe('online');
});

test('a failed login is retried at once when the user returns to the app', async () => {
  await signIn();
  const { sdk, logins } = scriptedSdk([20004]);
  const login = startLogin(sdk, async () => false);
  await expect(login.request()).rejects.toThrow();
  lifecycle.state = 'paused';
  expect(logins).toHaveLength(1);
  lifecycle.state = 'resumed';
  await vi.waitUntil(() => login.state === 'online');
});

test('after a login on another device, a window takes over the new session of another window', async () => {
  await signIn();
  const { sdk, logins, heard } = scriptedSdk([]);
  const login = startLogin(sdk, async () => false);
  await login.request();
  await protectedStore.write({ access_token: 'new token', user_sig: 'new signature' });
  heard.on!.kickedOffline();
  await vi.waitUntil(() => logins.length === 2);
  expect(logins[1]).toBe('new signature');
  expect([ended, session.accessToken]).toEqual([[], 'new token']);
});

test('the late end of a chat login does not sign out the next user', async () => {
  await signIn();
  const { sdk, heard } = scriptedSdk([]);
  const login = startLogin(sdk, async () => false);
  await login.request();
  const { tokens } = session;
  heard.on!.kickedOffline();
  await session.saveCompleteSession({ ...tokens!, accessToken: 'next', imUserId: 'next' });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([ended, session.imUserId]).toEqual([[], 'next']);
});

test('signing out cancels a login in flight, and a login on another device ends the session', async () => {
  await signIn();
  const { sdk, heard } = scriptedSdk([]);
  const login = startLogin(sdk, async () => false);
  await login.request();
  heard.on!.connectFailed(20004, '');
  expect(login.state).toBe('offline');
  heard.on!.connected();
  expect(login.state).toBe('online');

  let answer = (_: { code: number; desc: string }) => {};
  sdk.login = () => new Promise((resolve) => (answer = resolve));
  await signIn(demoPhones.provider);
  const late = expect(login.request()).rejects.toThrow('账号已切换');
  await vi.waitUntil(() => login.state === 'loggingIn');
  await session.discardSession();
  answer({ code: 0, desc: '' });
  await late;
  expect(login.state).toBe('offline');

  heard.on!.kickedOffline();
  await vi.waitUntil(() => ended.length);
  expect(ended).toEqual(['kickedOffline']);
});

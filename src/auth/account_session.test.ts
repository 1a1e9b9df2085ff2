import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accounts } from '@/core/session/accounts';
import { session } from '@/core/session/session';
import { accountCache, accountCacheOf, activeAccountId } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import { DeviceHistory } from '@/platform/chat_sdk/device_history';
import type { Message } from '@/platform/chat_sdk/records';
import { getPushInstallId } from '@/platform/device';
import { preferences, protectedStore } from '@/platform/storage';
import { demoPhones } from '../../sandbox/accounts';
import { sessionsIn } from '../../sandbox/sessions';
import { devicesIn } from '../../sandbox/user/devices';
import { activateAccount, logoutSession } from './account_session';
import { finishLeaving } from './left_accounts';

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
let buyer: string;
let provider: string;

beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
  await signIn(demoPhones.buyer);
  buyer = activeAccountId()!;
  accountCache.write('draft', '买家的草稿');
  await signIn(demoPhones.provider);
  provider = activeAccountId()!;
  accountCache.write('draft', '大神的草稿');
  for (const accountId of [buyer, provider]) registerPhone(accountId);
});
afterEach(async () => {
  await session.discardSession();
  await sandbox.stop();
});

const registerPhone = (accountId: string) =>
  devicesIn(sandbox.world).register({
    accountId,
    deviceId: getPushInstallId(),
    platform: 'android',
    pushProvider: 'huawei',
    token: 'token',
  });
const isRegistered = (accountId: string) => devicesIn(sandbox.world).of(accountId).length > 0;
const storedIds = async () => (await accounts.entries()).map(({ id }) => id);

/** Stores a message in the chat history of an account on this device. */
async function seeChat(accountId: string) {
  const { imUserId } = (await accounts.entries()).find(({ id }) => id === accountId)!;
  const history = new DeviceHistory();
  await history.open(imUserId);
  history.keep([{ conversationId: 'c2c_1', seq: '1' } as Message]);
  await vi.waitFor(async () => expect(await history.newest('c2c_1', 9)).toHaveLength(1));
  return history;
}

test.each([
  ['answers', () => undefined],
  ['has ended the session', () => sandbox.control.expireTokens({ refresh: true })],
  ['wants a new access token', () => sandbox.control.expireTokens()],
])('signing out removes only this account from the device, if the backend %s', async (_, prepare) => {
  const chats = [await seeChat(buyer), await seeChat(provider)];
  const { accessToken } = session;
  prepare();
  await logoutSession();
  expect([session.hasCompleteSession(), activeAccountId()]).toEqual([false, undefined]);
  expect(await storedIds()).toEqual([buyer]);

  await finishLeaving();
  expect(sessionsIn(sandbox.world).withAccessToken(accessToken!)).toBeUndefined();
  expect(preferences.keys().some((key) => key.includes(provider))).toBe(false);
  expect(accountCacheOf(buyer).read('draft')).toBe('买家的草稿');
  expect(await Promise.all(chats.map((chat) => chat.newest('c2c_1', 9)))).toMatchObject([[{ seq: '1' }], []]);
});

test('signing out works offline, and the backend is notified later', async () => {
  const { accessToken } = session;
  const hosts = ['localhost', '127.0.0.1'] as const;
  for (const host of hosts) sandbox.control.stopOrigin({ host });
  await logoutSession();
  expect(session.hasCompleteSession()).toBe(false);
  await expect(finishLeaving()).rejects.toThrow();
  expect(isRegistered(provider)).toBe(true);

  for (const host of hosts) sandbox.control.startOrigin({ host });
  await finishLeaving();
  expect(isRegistered(provider)).toBe(false);
  expect(sessionsIn(sandbox.world).withAccessToken(accessToken!)).toBeUndefined();
});

test('an account that the backend fails to sign out does not block the next one', async () => {
  sandbox.control.refuse({ path: '/auth/logout', status: 500, times: 3 });
  await logoutSession();
  await activateAccount({ id: buyer, name: '阿豪' });
  registerPhone(buyer);
  await logoutSession();
  await expect(finishLeaving()).rejects.toThrow();
  await vi.waitFor(() => expect(isRegistered(buyer)).toBe(false));
  await vi.waitFor(finishLeaving);
});

test('chats of other accounts are kept if the list of accounts cannot be read', async () => {
  const chat = await seeChat(buyer);
  await logoutSession();
  const { read } = protectedStore;
  const reading = vi.spyOn(protectedStore, 'read').mockImplementation(async (name) => {
    if (name.includes('directory')) throw new Error('Connection to Indexed Database server lost');
    return read(name);
  });
  await expect(finishLeaving()).rejects.toThrow();
  reading.mockRestore();
  await finishLeaving();
  expect(await chat.newest('c2c_1', 9)).toHaveLength(1);
});

test('a late sign-out does not affect an account that has signed in meanwhile', async () => {
  sandbox.control.slowOrigin({ ms: 300 });
  await logoutSession();
  const leaving = finishLeaving();
  await activateAccount({ id: buyer, name: '阿豪' });
  await leaving;
  expect([session.hasCompleteSession(), activeAccountId()]).toEqual([true, buyer]);
  expect(accountCache.read('draft')).toBe('买家的草稿');

  // An account that signs in again keeps its data and its pushes.
  await logoutSession();
  await signIn(demoPhones.buyer);
  registerPhone(buyer);
  await finishLeaving();
  expect([accountCache.read('draft'), isRegistered(buyer)]).toEqual(['买家的草稿', true]);
});

test('switching accounts unregisters the previous one from pushes, and keeps its data', async () => {
  const { accessToken } = session;
  registerPhone(provider);
  await activateAccount({ id: buyer, name: '阿豪' });
  await finishLeaving();
  expect([activeAccountId(), isRegistered(provider)]).toEqual([buyer, false]);
  expect(sessionsIn(sandbox.world).withAccessToken(accessToken!)).toBeDefined();
  expect(await storedIds()).toEqual([buyer, provider]);
  expect(accountCacheOf(provider).read('draft')).toBe('大神的草稿');
});

test('a sign-out that the backend has not confirmed does not delete what the user writes after the next login', async () => {
  sandbox.control.refuse({ path: '/auth/logout', status: 503 });
  await logoutSession();
  await expect(finishLeaving()).rejects.toThrow();
  await signIn(demoPhones.provider);
  accountCache.write('draft', '新的草稿');
  await logoutSession({ keepsData: true });
  await finishLeaving();
  expect(accountCacheOf(provider).read('draft')).toBe('新的草稿');
});

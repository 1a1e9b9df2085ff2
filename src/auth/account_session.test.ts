import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accounts } from '@/core/session/accounts';
import { fetchCurrentUser } from '@/core/session/fetch_current_user';
import { session } from '@/core/session/session';
import { onSessionCleared, onSessionInvalid } from '@/core/session/session_events';
import { accountCache, accountCacheOf, activeAccountId } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import { DeviceHistory } from '@/platform/chat_sdk/device_history';
import type { Message } from '@/platform/chat_sdk/records';
import { preferences } from '@/platform/storage';
import { demoPhones } from '../../sandbox/accounts';
import { activateAccount, leaveForNewLogin, logoutSession, restoreAccount } from './account_session';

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
});
afterEach(async () => {
  await session.discardSession();
  await sandbox.stop();
});

/** What the device keeps of an account's chats, with one message in it. */
async function seeChat(accountId: string) {
  const { imUserId } = (await accounts.entries()).find(({ id }) => id === accountId)!;
  const history = new DeviceHistory();
  await history.open(imUserId);
  history.keep([{ conversationId: 'c2c_1', seq: '1' } as Message]);
  await vi.waitFor(async () => expect(await history.newest('c2c_1', 9)).toHaveLength(1));
  return history;
}

const storedIds = async () => (await accounts.entries()).map(({ id }) => id);

test.each(['answers', 'is down', 'has ended the session'])(
  'signing out forgets this account only when the backend %s',
  async (backend) => {
    const invalid = vi.fn();
    const release = onSessionInvalid(() => session.isDiscarded || invalid());
    if (backend === 'is down') await sandbox.stop();
    if (backend === 'has ended the session') sandbox.control.expireTokens({ refresh: true });
    const chats = [await seeChat(buyer), await seeChat(provider)];
    const logout = logoutSession();
    if (backend === 'answers') await logout;
    else await expect(logout).rejects.toThrow();
    release();

    expect(invalid).not.toHaveBeenCalled();
    expect([session.hasCompleteSession(), activeAccountId()]).toEqual([false, undefined]);
    expect(await storedIds()).toEqual([buyer]);
    expect(preferences.keys().some((key) => key.includes(provider))).toBe(false);
    expect(accountCacheOf(buyer).read('draft')).toBe('买家的草稿');
    expect(await Promise.all(chats.map((chat) => chat.newest('c2c_1', 9)))).toMatchObject([
      [{ seq: '1' }],
      [],
    ]);
  },
);

test('nobody waits longer than five seconds for a backend that says nothing', async () => {
  sandbox.control.expireTokens();
  for (const host of ['localhost', '127.0.0.1'] as const) sandbox.control.slowOrigin({ host, ms: 60_000 });
  const release = onSessionCleared(fetchCurrentUser);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const isOut = vi.fn();
  logoutSession().catch(isOut);
  for (let second = 0; second < 5; second++) {
    expect(isOut).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1000);
    await new Promise((resolve) => setImmediate(resolve));
  }
  vi.useRealTimers();
  release();
  await vi.waitFor(() => expect(isOut.mock.lastCall?.[0].message).toBe('退出登录超时，请稍后重试'));
  expect([session.hasCompleteSession(), activeAccountId()]).toEqual([false, undefined]);
});

test('an account left for another login is there again, with the tokens it had last', async () => {
  const { accessToken } = session;
  await leaveForNewLogin();
  expect([session.hasCompleteSession(), activeAccountId()]).toEqual([false, undefined]);
  await restoreAccount(provider);
  expect([session.accessToken, activeAccountId()]).toEqual([accessToken, provider]);

  await activateAccount(buyer);
  expect(accountCache.read('draft')).toBe('买家的草稿');
  expect(await storedIds()).toEqual([provider, buyer]);
  await expect(activateAccount('1')).rejects.toThrow('账号不存在或凭据不完整');
  expect(activeAccountId()).toBe(buyer);
});

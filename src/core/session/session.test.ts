/*
 * Takes sessions and the account directory through sign-ins, failures, renewals and the move of
 * old data. Each test works on modules loaded anew by `restart`; a further `restart` within a test
 * shows what really reached storage, as opposed to what the earlier `session` still holds in
 * memory.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { preferences } from '@/platform/storage';

const tokens = (name: string) => ({
  accessToken: `access-${name}`,
  refreshToken: `refresh-${name}`,
  userSig: `sig-${name}`,
  imUserId: `im-${name}`,
});

/** The modules as after a restart of the app: nothing in memory, everything stored. */
async function restart() {
  // Without the reset the imports would return the cached modules, whose `session` still holds its
  // tokens and its finished `loading`.
  vi.resetModules();
  const { session } = await import('./session');
  const { accounts } = await import('./accounts');
  const { setActiveAccount } = await import('./active_account');
  const { onSessionCleared } = await import('./session_events');
  const { loadCurrentUserRecord } = await import('./current_user');
  const { protectedStore } = await import('@/platform/storage');
  // The token getters read memory only, so they would be undefined until this load is done.
  await session.loadSessionTokens();
  return { session, accounts, setActiveAccount, onSessionCleared, loadCurrentUserRecord, protectedStore };
}

beforeEach(async () => {
  const { session, accounts, setActiveAccount } = await restart();
  await session.discardSession();
  for (const { id } of await accounts.entries()) {
    // `removeActiveAccount` takes no id, so each account is made the active one first.
    setActiveAccount(id);
    await accounts.removeActiveAccount();
  }
});
afterEach(() => void vi.restoreAllMocks());

test('a session outlives a restart, a discarded one does not', async () => {
  const { session } = await restart();
  await session.saveCompleteSession({ ...tokens('a'), imUserId: ' im-a ' });
  expect((await restart()).session.tokens).toEqual(tokens('a'));
  await (await restart()).session.discardSession();
  expect((await restart()).session.tokens).toBeUndefined();
  // The blank signature is trimmed away, which leaves three of the four fields; the call throws
  // before it touches the session.
  await expect(session.saveCompleteSession({ ...tokens('b'), userSig: ' ' })).rejects.toThrow(
    '完整会话必须包含',
  );
});

test('a session that can be stored only in part is none', async () => {
  const { session, protectedStore } = await restart();
  const write = protectedStore.write;
  vi.spyOn(protectedStore, 'write').mockImplementation((name, text) =>
    name === 'user_sig' ? Promise.reject(new Error('disk full')) : write(name, text),
  );
  await expect(session.saveCompleteSession(tokens('a'))).rejects.toThrow('disk full');
  expect(session.accessToken).toBeUndefined();
  expect((await restart()).session.accessToken).toBeUndefined();
});

test('signing out waits three seconds at most for services that say goodbye', async () => {
  const { session, onSessionCleared } = await restart();
  await session.saveCompleteSession(tokens('a'));
  const seen: unknown[] = [];
  onSessionCleared(() => seen.push(session.accessToken));
  // This promise never settles, so `done` can resolve below only if the sign-in does not wait for
  // every listener to finish.
  onSessionCleared(() => new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const done = session.saveCompleteSession(tokens('b'));
  await vi.waitUntil(() => seen.length);
  vi.advanceTimersByTime(3000);
  vi.useRealTimers();
  await done;
  expect(seen).toEqual(['access-a']);
  expect(session.tokens).toEqual(tokens('b'));
});

test('who signs in again keeps the new session, although a call with the old one just looks for a renewal', async () => {
  const { session, protectedStore } = await restart();
  const again = { ...tokens('b'), imUserId: 'im-a' };
  await session.saveCompleteSession(tokens('a'));
  const read = protectedStore.read;
  // Replaces just the first of the four reads, that of `access_token`. The old token has already
  // been read when the new login arrives, and `catchUp` goes on with that stale text.
  vi.spyOn(protectedStore, 'read').mockImplementationOnce(async (name) => {
    const text = await read(name);
    void session.saveCompleteSession(again);
    // Memory has the new tokens before storage does, since their write still waits for the lock.
    // From here on `history` is a new array, so `catchUp` throws instead of renewing with
    // `access-a`.
    await vi.waitUntil(() => session.accessToken === 'access-b');
    return text;
  });
  await session.catchUp().catch(() => undefined);
  expect(session.tokens).toEqual(again);
});

test('an account keeps its own tokens through logins and switches', async () => {
  const { session, accounts } = await restart();
  for (const name of ['1', '2', '1']) {
    await session.saveCompleteSession(tokens(name));
    await accounts.recordLogin({ id: name });
  }
  expect((await accounts.entries()).map(({ id }) => id)).toEqual(['1', '2']);
  // The session is the second account's already, while the first one is still the active one.
  await session.saveCompleteSession(tokens('2'));
  // Filing the session under the active id would put `sig-2` into the entry of account 1.
  await accounts.saveAccountDirectory();
  expect(await accounts.entries()).toEqual([
    { id: '1', ...tokens('1') },
    { id: '2', ...tokens('2') },
  ]);
  await expect(accounts.recordLogin({ nickname: '无名' })).rejects.toThrow('用户信息缺少账号 ID');
});

test('what an early installation kept in the open moves to its place', async () => {
  preferences.write('access_token', 'access-7');
  const entry = { id: 7, accessToken: 'a', renewalToken: 'r', userSignature: 's', imUserId: 'im' };
  const entries = [
    { ...entry, userInfo: { id: 7, nickname: '小七' } },
    { ...entry, id: 8, userSignature: '' },
  ];
  preferences.write('kelvaro.account.directory.v1', JSON.stringify(entries));
  preferences.write('kelvaro.account.active', '7');
  const { session, accounts, loadCurrentUserRecord } = await restart();
  await accounts.migrateLegacyUserInfo();
  // The session's token comes from the `access_token` key; the 'a' belongs to the directory entry.
  expect(session.accessToken).toBe('access-7');
  // The number 7 has become the text '7'; entry 8, without a signature, is left out.
  expect((await accounts.entries()).map(({ id }) => id)).toEqual(['7']);
  expect(loadCurrentUserRecord()).toEqual({ id: 7, nickname: '小七' });
  expect(preferences.keys().filter((key) => /token|directory/.test(key))).toEqual([]);
});

/*
 * Exercises sign-in, account switches, token renewal and the move of old data over simulated
 * restarts of the app. `restart` yields a new generation of modules that shares only stored data
 * with earlier ones, so a test can keep an older `session` beside a newer one and compare what
 * memory and storage hold. Stored data also outlives a test, which is why sessions and accounts
 * are emptied before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { preferences } from '@/platform/storage';

const tokens = (name: string) => ({
  accessToken: `access-${name}`,
  refreshToken: `refresh-${name}`,
  userSig: `sig-${name}`,
  imUserId: `im-${name}`,
});

/** Reloads the modules as a restart of the app does. Only stored data remains. */
async function restart() {
  vi.resetModules();
  const { session } = await import('./session');
  const { accounts } = await import('./accounts');
  const { activeAccountId, setActiveAccount } = await import('./active_account');
  const { loadCurrentUserRecord } = await import('./current_user');
  const { protectedStore } = await import('@/platform/storage');
  await session.loadSessionTokens();
  return { session, accounts, activeAccountId, setActiveAccount, loadCurrentUserRecord, protectedStore };
}

beforeEach(async () => {
  const { session, accounts, setActiveAccount } = await restart();
  await session.discardSession();
  for (const { id } of await accounts.entries()) await accounts.remove(id);
  setActiveAccount(undefined);
});
afterEach(() => void vi.restoreAllMocks());

test('a session survives a restart unless it was discarded', async () => {
  const { session } = await restart();
  // `trimmed` cuts the spaces off the id before anything is held or stored, so ' im-a ' comes back
  // as 'im-a'.
  await session.saveCompleteSession({ ...tokens('a'), imUserId: ' im-a ' });
  expect((await restart()).session.tokens).toEqual(tokens('a'));
  await (await restart()).session.discardSession();
  expect((await restart()).session.tokens).toBeUndefined();
  await expect(session.saveCompleteSession({ ...tokens('b'), userSig: ' ' })).rejects.toThrow(
    '完整会话必须包含',
  );
});

test('if the device cannot store a new account, the former one stays', async () => {
  const { session, accounts, activeAccountId, protectedStore } = await restart();
  await accounts.recordLogin({ id: '1' }, tokens('1'));
  const write = protectedStore.write;
  // Only a write with the second signature fails. `saveCompleteSession` then holds the former
  // tokens again and writes them back; that write carries `sig-1` and gets through.
  vi.spyOn(protectedStore, 'write').mockImplementation((texts) =>
    texts.user_sig === 'sig-2' ? Promise.reject(new Error('disk full')) : write(texts),
  );
  await expect(accounts.recordLogin({ id: '2' }, tokens('2'))).rejects.toThrow('disk full');
  expect([session.tokens, activeAccountId()]).toEqual([tokens('1'), '1']);
  expect((await restart()).session.tokens).toEqual(tokens('1'));
});

test('a new sign-in keeps its session, even if a call with the old one is being renewed', async () => {
  const { session, protectedStore } = await restart();
  // The chat user is the same, so comparing ids would not reveal the new login. `catchUp` notices
  // it because `hold` has put another array in `history`; otherwise `access-a`, unknown to the new
  // history, would pass for a renewal.
  const again = { ...tokens('b'), imUserId: 'im-a' };
  await session.saveCompleteSession(tokens('a'));
  const read = protectedStore.read;
  vi.spyOn(protectedStore, 'read').mockImplementationOnce(async (name) => {
    const text = await read(name);
    // Must not be awaited: its write queues for the lock that `catchUp` holds during this read, so
    // both would wait forever.
    void session.saveCompleteSession(again);
    await vi.waitUntil(() => session.accessToken === 'access-b');
    return text;
  });
  await session.catchUp().catch(() => undefined);
  expect(session.tokens).toEqual(again);
});

test('an account keeps its own tokens through logins and switches', async () => {
  const { session, accounts } = await restart();
  for (const name of ['1', '2', '1']) await accounts.recordLogin({ id: name }, tokens(name));
  expect((await accounts.entries()).map(({ id }) => id)).toEqual(['1', '2']);
  // An interrupted switch: the session belongs to the second account, but the first one is still active.
  await session.saveCompleteSession(tokens('2'));
  const next = await restart();
  await next.accounts.placeSession();
  expect(next.activeAccountId()).toBe('2');
  // The session in memory holds the tokens of account 2, which must not end up in the entry of
  // account 1.
  await accounts.saveAccountDirectory();
  expect(await accounts.entries()).toEqual([
    { id: '1', ...tokens('1') },
    { id: '2', ...tokens('2') },
  ]);
  await expect(accounts.recordLogin({ nickname: '无名' })).rejects.toThrow('用户信息缺少账号 ID');
});

test('credentials stored unprotected by an early installation are moved', async () => {
  preferences.write('access_token', 'access-7');
  const entry = { id: 7, accessToken: 'a', renewalToken: 'r', userSignature: 's', imUserId: 'im' };
  // The entry for 8 has an empty signature and is expected to be dropped.
  const entries = [
    { ...entry, userInfo: { id: 7, nickname: '小七' } },
    { ...entry, id: 8, userSignature: '' },
  ];
  preferences.write('kelvaro.account.directory.v1', JSON.stringify(entries));
  preferences.write('kelvaro.account.active', '7');
  const { session, accounts, loadCurrentUserRecord } = await restart();
  await accounts.migrateLegacyUserInfo();
  expect(session.accessToken).toBe('access-7');
  expect((await accounts.entries()).map(({ id }) => id)).toEqual(['7']);
  expect(loadCurrentUserRecord()).toEqual({ id: 7, nickname: '小七' });
  // The key of the active account matches neither word and may stay in the plain preferences.
  expect(preferences.keys().filter((key) => /token|directory/.test(key))).toEqual([]);
});

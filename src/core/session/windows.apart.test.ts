import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { startSandbox } from '../../../sandbox/testing';

let sandbox: Sandbox;

beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(() => localStorage.clear());

/** Opens the app in another window of the same browser: separate memory, shared storage. */
async function openWindow() {
  vi.resetModules();
  const { parseRuntimeConfig } = await import('../config/runtime_config');
  const { session } = await import('./session');
  const { accounts } = await import('./accounts');
  const { activeAccountId, watchAccount } = await import('./active_account');
  const { accountCache } = await import('../storage/cache_store');
  const { fetchCurrentUser } = await import('./fetch_current_user');
  const { signIn } = await import('../testing');
  parseRuntimeConfig(JSON.stringify(sandbox.runtimeConfig));
  await accounts.placeSession();
  watchAccount();
  return { session, accounts, activeAccountId, accountCache, fetchCurrentUser, signIn };
}

test('a renewal in one window serves them all', async () => {
  const first = await openWindow();
  await first.signIn(demoPhones.buyer);
  const second = await openWindow();
  for (const windows of [
    [first, second],
    [second, first],
  ]) {
    sandbox.control.expireTokens();
    await Promise.all(windows.map(({ fetchCurrentUser }) => fetchCurrentUser()));
    expect(first.session.tokens).toEqual(second.session.tokens);
  }
  // The first window has renewed the session, and that has expired again while the second one slept.
  sandbox.control.expireTokens();
  await first.fetchCurrentUser();
  sandbox.control.expireTokens();
  expect(await second.fetchCurrentUser()).toMatchObject({ nickname: '阿豪' });
  await first.fetchCurrentUser();
  expect(first.session.tokens).toEqual(second.session.tokens);
  // A window must not overwrite tokens that it has not read yet.
  sandbox.control.expireTokens();
  await first.fetchCurrentUser();
  await second.accounts.saveAccountDirectory();
  expect(await first.accounts.entries()).toMatchObject([first.session.tokens]);
});

test('a window can no longer send or store anything after another one has changed the account', async () => {
  const first = await openWindow();
  await first.signIn(demoPhones.buyer);
  const second = await openWindow();
  await first.signIn(demoPhones.provider);

  await expect(second.fetchCurrentUser()).rejects.toThrow('获取用户信息已取消');
  expect(() => second.accountCache.write('draft', '买家的草稿')).toThrow();
  await second.session.discardSession();

  const third = await openWindow();
  expect(third.session.tokens).toEqual(first.session.tokens);
  expect(third.activeAccountId()).toBe(accountWith(sandbox.world, demoPhones.provider).id);
});

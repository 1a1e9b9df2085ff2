import { requestUserServices } from '@/app/navigation/shell_requests';
import { callApi, runApiTask } from '@/core/network';
import { accounts } from '@/core/session/accounts';
import { activeAccountId, setActiveAccount } from '@/core/session/active_account';
import { session } from '@/core/session/session';
import { clearAccountCache } from '@/core/storage/cache_store';
import { mediaCache } from '@/core/storage/media_cache';
import { AppError } from '@/core/values/errors';
import { withTimeout } from '@/core/values/tasks';
import { keepChatsOnlyOf } from '@/platform/chat_sdk/device_history';
import { getPushInstallId } from '@/platform/device';
import { preferences } from '@/platform/storage';

/** Nobody who wants to leave waits longer for a backend that does not answer. */
const PATIENCE_MS = 4500;

/**
 * Signs the active account out and forgets it on this device; the others stay. When it fails, only the
 * backend was not reached or something was left behind: nobody is signed in any more.
 */
export async function logoutSession(): Promise<void> {
  const start = performance.now();
  try {
    await session.discardSession(() => endSession(PATIENCE_MS - (performance.now() - start)));
  } finally {
    await forgetActiveAccount();
  }
}

const endSession = (patience: number) =>
  runApiTask('退出登录', () => {
    const body = { refresh_token: session.refreshToken, device_id: getPushInstallId() };
    return withTimeout(callApi('POST', '/auth/logout', '退出登录', { body }), patience);
  });

async function forgetActiveAccount() {
  const accountId = activeAccountId();
  await accounts.removeActiveAccount();
  if (!accountId) return;
  clearAccountCache(accountId);
  await keepChatsOnlyOf((await accounts.entries()).map(({ imUserId }) => imUserId));
  await mediaCache.removeAccountMedia(accountId);
}

/** Makes one of the stored accounts the active one. */
export async function activateAccount(accountId: string): Promise<void> {
  await accounts.saveAccountDirectory();
  const entry = (await accounts.entries()).find(({ id }) => id === accountId);
  if (!entry) throw new AppError('账号不存在或凭据不完整');
  await session.saveCompleteSession(entry);
  try {
    setActiveAccount(entry.id);
  } catch (error) {
    await leaveForNewLogin();
    throw error;
  }
}

/** The account that made room for another login. */
const LEFT_KEY = 'kelvaro.account.left';

/** Makes room for another login; the active account stays in the list. */
export async function leaveForNewLogin(): Promise<void> {
  await accounts.saveAccountDirectory();
  preferences.write(LEFT_KEY, activeAccountId() ?? '');
  try {
    await session.discardSession();
  } finally {
    setActiveAccount(undefined);
  }
}

/** The other login has ended, in one way or another. */
export const forgetLeftAccount = () => preferences.remove(LEFT_KEY);

/** After a reload in the middle of another login nobody may have lost the account that he was in. */
export async function returnToLeftAccount(): Promise<void> {
  const accountId = preferences.read(LEFT_KEY);
  forgetLeftAccount();
  if (accountId && !session.hasCompleteSession()) await activateAccount(accountId).catch(() => undefined);
}

/** Goes on with the account that was left, in the main shell that is still open for it. */
export async function restoreAccount(accountId: string): Promise<void> {
  await activateAccount(accountId);
  requestUserServices();
}

import { requestUserServices } from '@/app/main_shell/requests';
import { callApi } from '@/core/network';
import { accounts } from '@/core/session/accounts';
import { session } from '@/core/session/session';
import { activeAccountId, clearAccountCache } from '@/core/storage/cache_store';
import { mediaCache } from '@/core/storage/media_cache';
import { AppError } from '@/core/values/errors';
import { getPushInstallId } from '@/platform/device';

/** Nobody who wants to leave waits long for a backend that does not answer. */
const LOGOUT_PATIENCE = 5000;

/**
 * Signs the active account out and forgets it on this device; the others stay. When it fails, only the
 * backend was not reached or something was left behind: nobody is signed in any more.
 */
export async function logoutSession(): Promise<void> {
  // The session may turn out to have expired; nobody is asked to sign in again for that.
  session.isDiscarded = true;
  try {
    await callApi('POST', '/auth/logout', '退出登录', {
      body: { refresh_token: session.refreshToken, device_id: getPushInstallId() },
      timeout: LOGOUT_PATIENCE,
    });
  } finally {
    await forgetActiveAccount();
  }
}

async function forgetActiveAccount() {
  const accountId = activeAccountId();
  try {
    await accounts.removeActiveAccount();
    if (!accountId) return;
    clearAccountCache(accountId);
    await mediaCache.removeAccountMedia(accountId);
  } finally {
    await session.discardSession();
  }
}

/** Makes one of the stored accounts the active one. */
export async function activateAccount(accountId: string): Promise<void> {
  await accounts.saveAccountDirectory();
  const entry = (await accounts.entries()).find(({ id }) => id === accountId);
  if (!entry) throw new AppError('账号不存在或凭据不完整');
  await session.saveCompleteSession(entry);
  try {
    accounts.setActive(entry.id);
  } catch (error) {
    await leaveForNewLogin();
    throw error;
  }
}

/** Makes room for another login; the active account stays in the list. */
export async function leaveForNewLogin(): Promise<void> {
  await accounts.detachActiveAccount();
  await session.discardSession();
}

/** Goes on with the account that was left, in the main shell that is still open for it. */
export async function restoreAccount(accountId: string): Promise<void> {
  await activateAccount(accountId);
  requestUserServices();
}

import { renewLogin, runApiTask } from '@/core/network';
import { accounts } from '@/core/session/accounts';
import { activeAccountId, setActiveAccount } from '@/core/session/active_account';
import { fetchUserOf } from '@/core/session/fetch_current_user';
import { type SessionTokens, session } from '@/core/session/session';
import { AppError } from '@/core/values/errors';
import type { JsonObject } from '@/core/values/readers';
import { markLeaving } from './left_accounts';

/* The caller reloads the app afterwards with `pageLoad.startAnew`, unless nobody was signed in before. */

export interface Login {
  user: JsonObject;
  tokens: SessionTokens;
}

/** Makes an account that has just signed in the active one. The former one stays on the phone. */
export async function enterAccount({ user, tokens }: Login): Promise<void> {
  await markLeaving({ isSignedOut: false });
  await accounts.recordLogin(user, tokens);
}

/** Makes one of the stored accounts the active one. If that fails, nothing has changed. */
export async function activateAccount({ id, name }: { id: string; name: string }): Promise<void> {
  const entry = (await accounts.entries()).find((account) => account.id === id);
  if (!entry) throw new AppError('账号不存在或凭据不完整');
  const tokens = await runApiTask('切换账号', () => renewLogin(entry.refreshToken));
  if (!tokens) throw new AppError(`“${name}”的登录已过期，请通过“添加账号”重新登录`);
  await enterAccount({ tokens, user: await fetchUserOf(tokens.accessToken) });
}

/** The toast after a sign-out by hand. */
export const SIGNED_OUT = '已退出登录';

/**
 * Signs the active account out, at once and also without a connection. The others stay. With `keepsData` its drafts
 * and unsent messages stay too, as after an expired login: the user has to sign in again, but did not choose to leave.
 */
export async function logoutSession({ keepsData = false } = {}): Promise<void> {
  const id = activeAccountId();
  if (!id) return;
  await markLeaving({ isSignedOut: true, keepsData });
  setActiveAccount(undefined);
  await Promise.allSettled([session.discardSession(), accounts.remove(id)]);
}

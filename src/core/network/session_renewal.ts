import { configText } from '../config/runtime_config';
import { accounts } from '../session/accounts';
import { type SessionTokens, session } from '../session/session';
import { notifySessionInvalid } from '../session/session_events';
import { sessionChanged } from '../session/session_scope';
import { isJsonObject, objectOf, readInt, textOf } from '../values/readers';
import { ApiError } from './api_error';
import { type ApiAnswer, bodyOf, exchange } from './exchange';

/** The backend's codes for a session that cannot be renewed. */
const REFUSALS = [401, 802];

/** How a session became valid again; undefined if the user has to sign in. */
type Restored = 'renewed' | 'taken over' | undefined;

let running: { refreshToken: string; result: Promise<Restored> } | undefined;

/** Whether the backend rejects the access token. Some of its answers say so with status 200. */
export function isLoginExpired({ status, body }: ApiAnswer): boolean {
  if (status === 401) return true;
  if (!isJsonObject(body)) return false;
  // "提交实名认证失败" is about the user's identity papers, not the login.
  const message = textOf(body.msg).replaceAll('实名认证失败', '');
  return readInt(body.code, -1) === 401 || /认证失败|登录状态已失效|会话已过期/.test(message);
}

/**
 * Renews the session after the backend rejected the token of `answer`, so that the call can be sent again. If that is
 * impossible, ends the session, notifies the user and throws.
 */
export async function restoreSession(
  { token, body }: ApiAnswer,
  mayRenew: boolean,
): Promise<NonNullable<Restored>> {
  const current = session.accessToken;
  if (current && token !== current) {
    if (!token || session.hasHeld(token)) return 'taken over';
    throw sessionChanged();
  }
  const restored = mayRenew ? await renewOnce() : undefined;
  if (restored) return restored;
  // Many calls may fail with the same token, and the first one ends the session.
  if (token && session.accessToken === token) {
    await session.discardSession();
    void notifySessionInvalid();
  }
  const message = textOf(objectOf(body).msg);
  throw new ApiError(message || '登录已过期，请重新登录', { httpStatus: 401 });
}

/** Returns false if the user has to sign in again. */
export const refreshSessionOnce = async (): Promise<boolean> => (await renewOnce()) !== undefined;

/** Renews the session. Calls made meanwhile share the result. */
async function renewOnce(): Promise<Restored> {
  await session.loadSessionTokens();
  const { refreshToken } = session;
  if (!refreshToken) return undefined;
  if (running?.refreshToken === refreshToken) return running.result;

  const renewal = { refreshToken, result: inOneWindow(() => refreshSession(refreshToken)) };
  running = renewal;
  try {
    return await renewal.result;
  } finally {
    if (running === renewal) running = undefined;
  }
}

/** The backend accepts a refresh token only once, and all windows share it. */
async function inOneWindow(renew: () => Promise<Restored>): Promise<Restored> {
  return navigator.locks.request('session_renewal', async () =>
    (await session.catchUp()) ? 'taken over' : renew(),
  );
}

/** Renews the login of any account on the device. Returns nothing if its user has to sign in again. */
export async function renewLogin(refreshToken: string): Promise<SessionTokens | undefined> {
  const answer = await exchange({
    method: 'POST',
    path: '/auth/refresh',
    body: { refresh_token: refreshToken, client_id: configText('androidClientId') },
    encryptRequest: true,
    withAuth: false,
  });
  const tokens = readRenewedTokens(answer, refreshToken);
  // The old tokens are invalid now, so the new ones are stored even if the account is no longer active.
  if (tokens) await accounts.saveRenewedTokens(refreshToken, tokens).catch(() => undefined);
  return tokens;
}

async function refreshSession(refreshToken: string): Promise<Restored> {
  const tokens = await renewLogin(refreshToken);
  if (session.refreshToken !== refreshToken) throw sessionChanged();
  if (!tokens) return undefined;
  await session.saveRefreshedSession(tokens);
  return 'renewed';
}

/**
 * Returns nothing when the backend refuses to renew. Anything but its own answer, such as a maintenance page, says
 * nothing about the session and throws.
 */
function readRenewedTokens(answer: ApiAnswer, refreshToken: string): SessionTokens | undefined {
  const body = objectOf(answer.body);
  const code = readInt(body.code, -1);
  if (answer.status === 401 || REFUSALS.includes(code)) return undefined;
  bodyOf(answer);
  if (code !== 0 && code !== 200) throw new ApiError(textOf(body.msg) || '刷新登录状态失败', { code });

  const json = objectOf(body.data);
  const tokens = {
    accessToken: textOf(json.access_token),
    refreshToken: textOf(json.refresh_token) || refreshToken,
    userSig: textOf(json.user_sig),
    imUserId: textOf(json.im_user_id ?? json.imUserId),
  };
  return tokens.accessToken && tokens.userSig && tokens.imUserId ? tokens : undefined;
}

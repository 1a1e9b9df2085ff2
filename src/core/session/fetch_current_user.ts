import { callApi, requireJsonObject } from '../network';
import { accountCacheOf, activeAccountId } from '../storage/cache_store';
import type { JsonObject } from '../values/readers';
import { accountIdOf } from './accounts';

/** Asks for the signed-in user's record and keeps it for `loadCurrentUserRecord`. */
export async function fetchCurrentUser(): Promise<JsonObject> {
  const user = await callApi('GET', '/app/user/getInfo', '获取用户信息', {
    read: (data) => requireJsonObject(data, '用户信息格式异常'),
  });
  // During a login or a switch the answer may be about somebody else than the active account.
  const id = accountIdOf(user);
  if (id && id === activeAccountId()) accountCacheOf(id).keep('current_user', user);
  return user;
}

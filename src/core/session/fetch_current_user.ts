import { callApi, requireJsonObject } from '../network';
import { activeAccountId } from '../storage/cache_store';
import type { JsonObject } from '../values/readers';
import { loadUnchanged } from '../values/tasks';
import { accountIdOf } from './accounts';
import { countRecordChanges, storeUserRecord } from './current_user';

/** Fetches the user's record of an account that is not signed in here yet. */
export const fetchUserOf = (token: string): Promise<JsonObject> =>
  callApi('GET', '/app/user/getInfo', '获取用户信息', { token, read: readUser });

const readUser = (data: unknown) => requireJsonObject(data, '用户信息格式异常');

/** Fetches the signed-in user's record and stores it for `loadCurrentUserRecord`. */
export async function fetchCurrentUser(): Promise<JsonObject> {
  const user = await loadUnchanged(
    () => callApi('GET', '/app/user/getInfo', '获取用户信息', { read: readUser }),
    countRecordChanges,
  );
  // The account may have changed meanwhile.
  const id = accountIdOf(user);
  if (id && id === activeAccountId()) storeUserRecord(id, user);
  return user;
}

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

let requests = 0;
/** The request with the stored answer. Answers to older requests may arrive later. */
let stored = 0;

/** Fetches the signed-in user's record and stores it for `loadCurrentUserRecord`. */
export async function fetchCurrentUser(): Promise<JsonObject> {
  let request = 0;
  const fetchUser = () => {
    request = ++requests;
    return callApi('GET', '/app/user/getInfo', '获取用户信息', { read: readUser });
  };
  const user = await loadUnchanged(fetchUser, countRecordChanges);
  const id = accountIdOf(user);
  // The account may have changed meanwhile.
  if (id && id === activeAccountId() && request > stored) {
    stored = request;
    storeUserRecord(id, user);
  }
  return user;
}

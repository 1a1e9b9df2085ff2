import { accounts } from '@/core/session/accounts';
import { accountCacheOf } from '@/core/storage/cache_store';
import { isWebAddress, type JsonObject, objectOf, textOf } from '@/core/values/readers';

/** An account that is signed in on this device, with the texts of its row. */
export interface StoredAccount {
  id: string;
  name: string;
  subtitle: string;
  avatar: string | undefined;
}

export const loadStoredAccounts = async (): Promise<StoredAccount[]> =>
  (await accounts.entries().catch(() => [])).map(({ id }) => {
    const user = accountCacheOf(id).read('current_user');
    return describeAccount(id, objectOf(user));
  });

export function describeAccount(id: string, user: JsonObject): StoredAccount {
  const textsOf = (...keys: string[]) => keys.map((key) => textOf(user[key])).filter(Boolean);
  return {
    id,
    name: textsOf('nickname', 'nickName', 'username', 'userName')[0] ?? `账号 ${id}`,
    subtitle: textsOf('phonenumber', 'phoneNumber', 'username')[0] ?? `ID ${id}`,
    avatar: textsOf('avatar', 'avatarUrl', 'avatar_url', 'faceUrl', 'face_url').find(isWebAddress),
  };
}

import { preferences, protectedStore } from '@/platform/storage';
import { AppError, FormatError } from '../values/errors';
import { isJsonObject, type JsonObject, textOf } from '../values/readers';
import { activeAccountId, setActiveAccount } from './active_account';
import { readCredential } from './credentials';
import { storeUserRecord } from './current_user';
import { type SessionTokens, session } from './session';

/** An account that can be switched to without signing in again, with the tokens of its last session. */
interface AccountEntry extends SessionTokens {
  id: string;
}

const DIRECTORY_KEY = 'kelvaro.account.directory.v1';
const EARLY_USER_KEY = 'user_info_cache';

/** The list is read, changed and written as a whole, by one window at a time. */
const inTurn = <T>(task: () => Promise<T>): Promise<T> => navigator.locks.request('accounts', task);

/** The accounts that are signed in on this device, the latest login first. */
export const accounts = {
  entries: (): Promise<AccountEntry[]> => inTurn(readEntries),

  /** Copies the session's tokens into its account's entry. */
  async saveAccountDirectory(): Promise<void> {
    await session.catchUp();
    const { tokens } = session;
    if (!tokens) return;
    await change((entries) =>
      entries.map((entry) => (entry.imUserId === tokens.imUserId ? { ...entry, ...tokens } : entry)),
    );
  },

  /** Makes the session's owner the active account. A login that was cut short leaves the two apart. */
  placeSession: (): Promise<void> =>
    inTurn(async () => {
      await session.loadSessionTokens();
      const { imUserId } = session;
      const owner = (await readEntries()).find((entry) => entry.imUserId === imUserId);
      if (owner?.id !== activeAccountId()) setActiveAccount(owner?.id);
    }),

  /** Replaces the tokens of the account that `refreshToken` belonged to, whether it is the active one or not. */
  saveRenewedTokens: (refreshToken: string, tokens: SessionTokens): Promise<void> =>
    change((entries) =>
      entries.map((entry) => (entry.refreshToken === refreshToken ? { ...entry, ...tokens } : entry)),
    ),

  /** Puts an account at the head of the list and makes it the active one. If that fails, the former one stays. */
  recordLogin: (user: JsonObject, tokens = session.tokens): Promise<void> =>
    inTurn(async () => {
      const id = accountIdOf(user);
      if (!id) throw new FormatError('用户信息缺少账号 ID');
      if (!tokens) throw new AppError('当前没有可保存的完整会话');
      const others = (await readEntries()).filter((entry) => entry.id !== id);
      await writeEntries([{ id, ...tokens }, ...others]);
      storeUserRecord(id, user);
      const former = activeAccountId();
      // From here on the former account's page can send no requests as the new one.
      setActiveAccount(id);
      try {
        if (tokens !== session.tokens) await session.saveCompleteSession(tokens);
      } catch (error) {
        setActiveAccount(former);
        throw error;
      }
    }),

  /** Takes an account off the list. What is stored for it stays. */
  remove: (id: string): Promise<void> => change((entries) => entries.filter((entry) => entry.id !== id)),

  /** Early installations kept the users' records inside the list and among the plain preferences. */
  async migrateLegacyUserInfo(): Promise<void> {
    await inTurn(moveUsersOutOfDirectory).catch(() => undefined);
    try {
      const user: unknown = JSON.parse(preferences.read(EARLY_USER_KEY) ?? 'null');
      const activeId = activeAccountId();
      if (activeId && isJsonObject(user)) storeUserRecord(activeId, user);
    } catch {
      // The record is fetched from the backend.
    }
    preferences.remove(EARLY_USER_KEY);
  },
};

/** The account id in a user's record. */
export const accountIdOf = (user: JsonObject): string => textOf(user.id ?? user.userId ?? user.user_id);

function change(edit: (entries: AccountEntry[]) => AccountEntry[]): Promise<void> {
  return inTurn(async () => writeEntries(edit(await readEntries())));
}

function writeEntries(entries: AccountEntry[]): Promise<void> {
  const stored = entries.map(({ refreshToken, userSig, ...entry }) => ({
    ...entry,
    renewalToken: refreshToken,
    userSignature: userSig,
  }));
  return protectedStore.write({ [DIRECTORY_KEY]: JSON.stringify(stored) });
}

async function readEntries(): Promise<AccountEntry[]> {
  return (await readDirectory()).map(readEntry).filter((entry) => Object.values(entry).every(Boolean));
}

/** The stored list. Invalid JSON counts as empty. */
async function readDirectory(): Promise<JsonObject[]> {
  const text = await readCredential(DIRECTORY_KEY);
  try {
    const directory: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(directory) ? directory.filter(isJsonObject) : [];
  } catch {
    return [];
  }
}

const readEntry = (json: JsonObject): AccountEntry => ({
  id: textOf(json.id),
  accessToken: textOf(json.accessToken),
  refreshToken: textOf(json.renewalToken),
  userSig: textOf(json.userSignature),
  imUserId: textOf(json.imUserId),
});

async function moveUsersOutOfDirectory(): Promise<void> {
  const early = (await readDirectory()).filter(({ userInfo }) => isJsonObject(userInfo));
  if (!early.length) return;
  for (const { id, userInfo } of early) {
    if (textOf(id) && isJsonObject(userInfo)) storeUserRecord(textOf(id), userInfo);
  }
  await writeEntries(await readEntries());
}

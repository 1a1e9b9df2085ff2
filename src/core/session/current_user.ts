import { observable } from 'mobx';
import { accountCache, accountCacheOf, activeAccountId } from '../storage/cache_store';
import { type JsonObject, objectOrUndefined, textOf } from '../values/readers';
import { RecordChanges } from '../values/record_changes';

/** Notifies pages that show the account's phone number, passwords, real name or wallet of a change. */
export const ownAccountChanges = new RecordChanges<object>();

/** Makes the stored record observable. */
const kept = observable({ times: 0 });
/** Counts the changes made in this app. An answer requested before the last one may be stale. */
let changes = 0;

/** The cached record of the signed-in user, as the backend last sent it. */
export function loadCurrentUserRecord(): JsonObject | undefined {
  void kept.times;
  const record = activeAccountId() && accountCache.read('current_user');
  return objectOrUndefined(record);
}

export function storeUserRecord(accountId: string, record: JsonObject): void {
  accountCacheOf(accountId).keep('current_user', record);
  kept.times++;
}

export const countRecordChanges = () => changes;

/** Stores the record that the backend returned for a change. */
export function changeUserRecord(accountId: string, record: JsonObject): void {
  changes++;
  storeUserRecord(accountId, record);
}

/** Merges the profile of the chat service into the record. An empty nickname is ignored. */
export function updateCurrentUserRecord(news: { nickname?: string; avatar?: string; bio?: string }): void {
  const record = loadCurrentUserRecord();
  const accountId = activeAccountId();
  if (!record || !accountId) return;
  const given = Object.entries(news).filter(([key, text]) =>
    key === 'nickname' ? text : text !== undefined,
  );
  if (given.every(([key, text]) => textOf(record[key]) === text)) return;
  changeUserRecord(accountId, { ...record, ...Object.fromEntries(given) });
}

/** Whether the id or the user name is that of the signed-in user. */
export function isCurrentUser({ id, username }: { id?: string; username?: string }): boolean {
  const record = loadCurrentUserRecord() ?? {};
  const ownId = textOf(record.id) || textOf(record.userId);
  const ownName = textOf(record.username) || textOf(record.userName);
  return (ownId !== '' && ownId === id?.trim()) || (ownName !== '' && ownName === username?.trim());
}

export function loadOwnDisplayInfo(): { nickname: string; avatar?: string } {
  const record = loadCurrentUserRecord() ?? {};
  return {
    nickname: textOf(record.nickname ?? record.nickName),
    avatar: textOf(record.avatar ?? record.avatarUrl) || undefined,
  };
}

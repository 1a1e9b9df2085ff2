import { observable } from 'mobx';
import { accountCache, accountCacheOf, activeAccountId } from '../storage/cache_store';
import { type JsonObject, knownObject, textOf } from '../values/readers';
import { RecordChanges } from '../values/record_changes';

/**
 * Something of the signed-in user's own account has changed: phone, passwords, real name, wallet. Pages that
 * show any of it ask again.
 */
export const ownAccountChanges = new RecordChanges<object>();

/** How often the record was kept, so that whoever shows it follows. */
const kept = observable({ times: 0 });
/** How often it changed while the app looked on. An answer that was asked for before may be older. */
let changes = 0;

/** The signed-in user's own record as the backend sent it last; there before any request is answered. */
export function loadCurrentUserRecord(): JsonObject | undefined {
  void kept.times;
  const record = activeAccountId() && accountCache.read('current_user');
  return knownObject(record);
}

export function keepUserRecord(accountId: string, record: JsonObject): void {
  accountCacheOf(accountId).keep('current_user', record);
  kept.times++;
}

export const countRecordChanges = () => changes;

/** Takes over what the backend answered to a change of the record. */
export function changeUserRecord(accountId: string, record: JsonObject): void {
  changes++;
  keepUserRecord(accountId, record);
}

/** Takes over what the chat service says of the user: a name when there is one, the rest when it is given. */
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

/** Whether this is the signed-in user. Either of the two is enough: the id, or the name that others see. */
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

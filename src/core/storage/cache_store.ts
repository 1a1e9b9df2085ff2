import { preferences } from '@/platform/storage';
import { activeAccountId } from '../session/active_account';
import { onSessionCleared } from '../session/session_events';
import { AppError, ArgumentError } from '../values/errors';
import { requireKeyPart } from '../values/keys';
import { objectOrUndefined, readInt } from '../values/readers';

export { activeAccountId };

/** Caches stored texts until the session ends or another window writes them. */
const texts = new Map<string, string>();
onSessionCleared(() => texts.clear());
globalThis.window?.addEventListener('storage', ({ key }) => (key ? texts.delete(key) : texts.clear()));

preferences.makeRoom = () => {
  for (const key of preferences.keys()) {
    const entry = parseEntry(preferences.read(key) ?? '');
    if (entry === 'broken' || !entry?.canRefetch) continue;
    texts.delete(key);
    preferences.remove(key);
  }
};

/** JSON values with an optional lifetime in milliseconds. */
class CacheStore {
  constructor(private readonly fullKeyOf: (key: string) => string) {}

  read(key: string): unknown {
    const fullKey = this.fullKeyOf(key);
    const text = texts.get(fullKey) ?? preferences.read(fullKey);
    if (!text) return undefined;
    texts.set(fullKey, text);
    const entry = parseEntry(text);
    if (entry === 'broken' || Date.now() >= readInt(entry?.expiresAt, Number.POSITIVE_INFINITY)) {
      this.remove(key);
      return undefined;
    }
    return entry?.value;
  }

  readText(key: string): string | undefined {
    const value = this.read(key);
    return typeof value === 'string' && value ? value : undefined;
  }

  /** A full device first deletes values with `canRefetch`. */
  write(key: string, value: unknown, lifetime?: number, canRefetch?: boolean): void {
    const fullKey = this.fullKeyOf(key);
    const expiresAt = lifetime === undefined ? null : Math.floor(Date.now() + lifetime);
    const text = JSON.stringify({ value, expiresAt, canRefetch });
    preferences.write(fullKey, text);
    texts.set(fullKey, text);
  }

  /** Like `write`, but does not throw when the device is full. `undefined` removes the value. */
  keep(key: string, value: unknown, lifetime?: number, canRefetch?: boolean): void {
    try {
      if (value === undefined) this.remove(key);
      else this.write(key, value, lifetime, canRefetch);
    } catch {
      // The previous value stays.
    }
  }

  remove(key: string): void {
    const fullKey = this.fullKeyOf(key);
    texts.delete(fullKey);
    preferences.remove(fullKey);
  }
}

type Entry = { value?: unknown; expiresAt?: unknown; canRefetch?: unknown };

function parseEntry(text: string): Entry | undefined | 'broken' {
  try {
    const entry = JSON.parse(text);
    return objectOrUndefined(entry);
  } catch {
    return 'broken';
  }
}

function globalKey(key: string): string {
  const trimmed = key.trim();
  if (!trimmed) throw new ArgumentError('不能为空', 'key', key);
  return `kelvaro.cache.global.${trimmed}`;
}

const accountPrefix = (accountId: string) =>
  `kelvaro.cache.account.${requireKeyPart(accountId, 'accountId')}.`;

const accountKey = (accountId: string, key: string) => accountPrefix(accountId) + requireKeyPart(key, 'key');

function requireActiveAccountId(): string {
  const accountId = activeAccountId();
  if (!accountId) throw new AppError('当前没有活跃账号');
  return accountId;
}

/** Shared by all accounts on the device. */
export const globalCache = new CacheStore(globalKey);

/** The values of the active account. Every call throws without one. */
export const accountCache = new CacheStore((key) => accountKey(requireActiveAccountId(), key));

/** The values of one account, whether it is the active one or not. */
export const accountCacheOf = (accountId: string) => new CacheStore((key) => accountKey(accountId, key));

/** The active account's keys with this prefix. */
export function accountKeysFrom(start: string): string[] {
  const accountId = activeAccountId();
  if (!accountId) return [];
  const prefix = accountPrefix(accountId);
  const keys = preferences.keys().filter((key) => key.startsWith(prefix + start));
  return keys.map((key) => key.slice(prefix.length));
}

/** The key prefix of things that were paid for. They survive a sign-out, or the user would pay again. */
export const PAID = 'paid_';

/** Deletes the values of one account, except paid things. */
export function clearAccountCache(accountId: string): void {
  const prefix = accountPrefix(accountId);
  for (const key of preferences.keys()) {
    if (!key.startsWith(prefix) || key.startsWith(prefix + PAID)) continue;
    texts.delete(key);
    preferences.remove(key);
  }
}

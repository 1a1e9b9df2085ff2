import { preferences } from '@/platform/storage';
import { activeAccountId } from '../session/active_account';
import { onSessionCleared } from '../session/session_events';
import { AppError, ArgumentError } from '../values/errors';
import { requireKeyPart } from '../values/keys';
import { knownObject, readInt } from '../values/readers';

export { activeAccountId };

/** What was read or written stays in memory, until the session ends or another window writes it. */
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

  /** A full device loses first what the app `canRefetch`. */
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
      // The value before it stays.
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
    return knownObject(entry);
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

/** Shared by everybody who uses the device. */
export const globalCache = new CacheStore(globalKey);

/** The active account's own values. Every call throws while no account is active. */
export const accountCache = new CacheStore((key) => accountKey(requireActiveAccountId(), key));

/** The values of one account, whether it is the active one or not. */
export const accountCacheOf = (accountId: string) => new CacheStore((key) => accountKey(accountId, key));

/** The keys of the active account's values that begin like this. */
export function accountKeysFrom(start: string): string[] {
  const accountId = activeAccountId();
  if (!accountId) return [];
  const prefix = accountPrefix(accountId);
  const keys = preferences.keys().filter((key) => key.startsWith(prefix + start));
  return keys.map((key) => key.slice(prefix.length));
}

/** Begins the keys of what was paid for. It stays when its account signs out, or it would be paid anew. */
export const PAID = 'paid_';

/** Deletes all values of one account but those. */
export function clearAccountCache(accountId: string): void {
  const prefix = accountPrefix(accountId);
  for (const key of preferences.keys()) {
    if (!key.startsWith(prefix) || key.startsWith(prefix + PAID)) continue;
    texts.delete(key);
    preferences.remove(key);
  }
}

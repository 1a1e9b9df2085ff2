import { accountCache, accountCacheOf, activeAccountId, globalCache } from './cache_store';

/** A value that the device keeps, so that the next start begins with it. */
export interface DeviceCopy<T> {
  /** None when there is no copy, or none that can be read. */
  read(): T | undefined;
  /** A full device just does not keep it. */
  keep(value: T): void;
}

type Cache = Pick<typeof globalCache, 'read' | 'keep'>;

const copyIn = <T>(
  cache: Cache,
  key: string,
  read: (stored: unknown) => T | undefined,
  lifetime?: number,
  canRefetch?: boolean,
): DeviceCopy<T> => ({
  read() {
    try {
      const stored = cache.read(key);
      return stored === undefined ? undefined : read(stored);
    } catch {
      return undefined;
    }
  },
  keep: (value) => cache.keep(key, value, lifetime, canRefetch),
});

/** Belongs to the account that is active when it is read or kept. `lifetime` is in milliseconds. */
export const accountCopy = <T>(key: string, read: (stored: unknown) => T | undefined, lifetime?: number) =>
  copyIn(accountCache, key, read, lifetime);

/** Like `accountCopy`, for lists and other large answers: a full device deletes them first. */
export const refetchableCopy = <T>(key: string, read: (stored: unknown) => T | undefined) =>
  copyIn(accountCache, key, read, undefined, true);

/** Belongs to the account that is active now, also when it is kept after another one has become active. */
export const copyOfActiveAccount = <T>(
  key: string,
  read: (stored: unknown) => T | undefined,
  lifetime?: number,
) => copyIn(accountCacheOf(activeAccountId() ?? ''), key, read, lifetime);

/** Belongs to everybody who uses the device. */
export const sharedCopy = <T>(key: string, read: (stored: unknown) => T | undefined, lifetime?: number) =>
  copyIn(globalCache, key, read, lifetime);

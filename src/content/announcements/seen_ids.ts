import { accountCache } from '@/core/storage/cache_store';
import { textOf } from '@/core/values/readers';

/** The ids that the user of this account has seen, the latest last. Without an account there are none. */
export function readSeenIds(key: string): string[] {
  try {
    const ids = accountCache.read(key);
    return Array.isArray(ids) ? ids.map(textOf).filter(Boolean) : [];
  } catch {
    return [];
  }
}

/** Keeps only the latest ones, up to a limit. */
export function rememberSeenId(key: string, id: string, limit: number) {
  const others = readSeenIds(key).filter((other) => other !== id);
  if (id) accountCache.keep(key, [...others, id].slice(-limit));
}

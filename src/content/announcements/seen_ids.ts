import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';

/** Returns the ids that the signed-in user has seen, newest last. */
export const readSeenIds = (key: string): string[] => accountCopy(key, readTexts).read() ?? [];

/** Keeps only the latest `limit` ids. */
export function rememberSeenId(key: string, id: string, limit: number) {
  const others = readSeenIds(key).filter((other) => other !== id);
  if (id) accountCopy(key, readTexts).keep([...others, id].slice(-limit));
}

import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';

/** The ids that the user of this account has seen, the latest last. Without an account there are none. */
export const readSeenIds = (key: string): string[] => accountCopy(key, readTexts).read() ?? [];

/** Keeps only the latest ones, up to a limit. */
export function rememberSeenId(key: string, id: string, limit: number) {
  const others = readSeenIds(key).filter((other) => other !== id);
  if (id) accountCopy(key, readTexts).keep([...others, id].slice(-limit));
}

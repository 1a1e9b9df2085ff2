import { accountCache } from '@/core/storage/cache_store';
import { readDistinctTexts } from '@/core/values/list_readers';
import { emojiCodes } from '@/ui_kit/inputs/emoji_set';

const CACHE_KEY = 'emoji_recent_default_v1';
const MAX_RECENT = 24;

/** Returns the codes of the recently used emoji, newest first. */
export const loadRecentEmojis = (): string[] =>
  readDistinctTexts(accountCache.read(CACHE_KEY))
    .filter((code) => emojiCodes.includes(code))
    .slice(0, MAX_RECENT);

export function recordRecentEmoji(code: string) {
  const others = loadRecentEmojis().filter((other) => other !== code);
  accountCache.keep(CACHE_KEY, [code, ...others].slice(0, MAX_RECENT));
}

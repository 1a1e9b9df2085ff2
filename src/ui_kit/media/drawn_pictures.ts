import { accountCache, activeAccountId } from '@/core/storage/cache_store';
import { readDistinctTexts } from '@/core/values/list_readers';
import { debounced } from '@/core/values/tasks';

const KEY = 'drawn_pictures_v1';
const MOST_KEPT = 300;

let earlier: ReadonlySet<string> | undefined;
const now = new Set<string>();

const save = debounced(2000, () => {
  if (activeAccountId()) accountCache.write(KEY, [...now, ...(earlier ?? [])].slice(0, MOST_KEPT));
});

/** The addresses of pictures that were drawn from a checked copy. */
export const drawnPictures = {
  /** Whether an earlier visit has drawn it. The browser's own cache then draws it sooner than the copy does. */
  wasDrawnEarlier(url: string): boolean {
    earlier ??= new Set(activeAccountId() ? readDistinctTexts(accountCache.read(KEY)) : []);
    return earlier.has(url);
  },

  add(url: string) {
    if (now.has(url)) return;
    now.add(url);
    save();
  },
};

import { accountCache, activeAccountId } from '@/core/storage/cache_store';
import { readDistinctTexts } from '@/core/values/list_readers';
import { debounced } from '@/core/values/tasks';

const KEY = 'drawn_pictures_v1';
const MAX_PICTURES = 300;

let earlier: ReadonlySet<string> | undefined;
const now = new Set<string>();

const save = debounced(2000, () => {
  if (activeAccountId()) accountCache.write(KEY, [...now, ...(earlier ?? [])].slice(0, MAX_PICTURES));
});

/** Remembers the addresses of drawn pictures across visits. They are known not to be SVG. */
export const drawnPictures = {
  /** Such a picture can be drawn from its address: the browser's cache is faster than the stored copy. */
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

import { observable } from 'mobx';
import { answerOf, inTransaction } from './database';
import { LocalFile } from './files';

export type StoredEntry = { key: string; size: number; modified: number };
/** Stored as bytes: in private windows WebKit cannot store a `Blob`, and hangs instead of failing. */
type StoredFile = { bytes: ArrayBuffer; type: string; name: string };

const BOTH = ['media_entries', 'media_files'] as const;

/** Only the newest small files are held in memory. Others are read when needed. */
const MAX_FILES_IN_MEMORY = 100;
const LARGE_FILE_BYTES = 200_000;

const handles = observable.map<string, LocalFile>(undefined, { deep: false });

function hold(key: string, { bytes, type, name }: StoredFile, modified: number): LocalFile {
  const file = new LocalFile([bytes], name, { type, lastModified: modified });
  handles.set(key, file);
  return file;
}

/** Files that survive a restart, with their size and time of writing. */
export const fileStore = {
  /** Loads the newest files for `now`. The first page does not wait for this, which can take a second. */
  async open(): Promise<void> {
    const small = (await this.entries()).filter(({ size }) => size < LARGE_FILE_BYTES);
    const newest = small.sort((a, b) => b.modified - a.modified).slice(0, MAX_FILES_IN_MEMORY);
    await inTransaction(['media_files'], 'readonly', (files) =>
      Promise.all(
        newest.map(async ({ key, modified }) => {
          const stored = await answerOf<StoredFile | undefined>(files!.get(key));
          if (stored && !handles.has(key)) hold(key, stored, modified);
        }),
      ),
    );
  },

  /** The file if it is in memory. Observable: views update once it has been stored. */
  now: (key: string): LocalFile | undefined => handles.get(key),

  async read(key: string): Promise<LocalFile | undefined> {
    const held = handles.get(key);
    if (held) return held;
    return inTransaction([...BOTH], 'readonly', async (entries, files) => {
      const [entry, stored] = await Promise.all([
        answerOf<StoredEntry | undefined>(entries!.get(key)),
        answerOf<StoredFile | undefined>(files!.get(key)),
      ]);
      return entry && stored && hold(key, stored, entry.modified);
    });
  },

  async write(key: string, blob: Blob, name: string): Promise<LocalFile> {
    const stored = { bytes: await blob.arrayBuffer(), type: blob.type, name };
    const entry: StoredEntry = { key, size: blob.size, modified: Date.now() };
    await inTransaction([...BOTH], 'readwrite', (entries, files) =>
      Promise.all([answerOf(entries!.put(entry, key)), answerOf(files!.put(stored, key))]),
    );
    return hold(key, stored, entry.modified);
  },

  /** Keeps a file until the page closes, for a full device. */
  hold: (key: string, file: LocalFile) => void handles.set(key, file),

  async remove(keys: string[]): Promise<void> {
    for (const key of keys) handles.delete(key);
    await inTransaction([...BOTH], 'readwrite', (entries, files) =>
      Promise.all(keys.flatMap((key) => [answerOf(entries!.delete(key)), answerOf(files!.delete(key))])),
    );
  },

  entries: (): Promise<StoredEntry[]> =>
    inTransaction(['media_entries'], 'readonly', (entries) => answerOf(entries!.getAll())),
};

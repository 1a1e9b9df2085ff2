import { observable } from 'mobx';
import { answerOf, inTransaction } from './database';
import { LocalFile } from './files';

export type StoredEntry = { key: string; size: number; modified: number };
/** The bytes alone: in a private session WebKit cannot store a `Blob`, and waits for ever instead of failing. */
type StoredFile = { bytes: ArrayBuffer; type: string; name: string };

const BOTH = ['media_entries', 'media_files'] as const;

/** A file is read whole, so only the newest are held at once, and no large ones: those are read when needed. */
const FILES_HELD = 100;
const LARGE = 200_000;

const handles = observable.map<string, LocalFile>(undefined, { deep: false });

function hold(key: string, { bytes, type, name }: StoredFile, modified: number): LocalFile {
  const file = new LocalFile([bytes], name, { type, lastModified: modified });
  handles.set(key, file);
  return file;
}

/** Files that outlive a restart, with their size and the time they were written. */
export const fileStore = {
  /** Makes `now` know the newest files. The first page does not wait for it: hundreds of them take a second. */
  async open(): Promise<void> {
    const small = (await this.entries()).filter(({ size }) => size < LARGE);
    const newest = small.sort((a, b) => b.modified - a.modified).slice(0, FILES_HELD);
    await inTransaction(['media_files'], 'readonly', (files) =>
      Promise.all(
        newest.map(async ({ key, modified }) => {
          const stored = await answerOf<StoredFile | undefined>(files!.get(key));
          if (stored && !handles.has(key)) hold(key, stored, modified);
        }),
      ),
    );
  },

  /** The file, if it was read or written before. Observable: a view hears when somebody stores it. */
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

  /** For a full device: keeps a file until the page closes. */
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

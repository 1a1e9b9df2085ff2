import { mediaCache } from '@/core/storage/media_cache';
import { SerialQueue } from '@/core/values/tasks';
import { fileStore } from '@/platform/file_store';
import type { LocalFile } from '@/platform/files';

/*
 * Stores the picked files of drafts on the device until they are uploaded, so that they survive a reload.
 * Writes and removals run in order, so that a file cannot be written after its removal.
 */

/** Larger files cannot be uploaded, and may not fit on the device. */
const MAX_BYTES = 50 * 1024 * 1024;

const queue = new SerialQueue();
const dropped = new Set<string>();
let count = 0;

export const newFileId = () => `${Date.now().toString(36)}_${++count}`;

const placeOf = (id: string, fileName = id) =>
  mediaCache.stableMediaFile({ namespace: 'draft_file', scope: 'account', stableKey: id, fileName });

/** Does nothing if the device is full. */
export async function keepFile(id: string, file: LocalFile): Promise<void> {
  const write = () => (isDropped(id) ? undefined : placeOf(id, file.name).write(file));
  if (file.size <= MAX_BYTES) await queue.run(write).catch(() => undefined);
}

export const readKeptFile = (id: string): Promise<LocalFile | undefined> =>
  queue.run(() => placeOf(id).read()).catch(() => undefined);

/** Whether the draft no longer contains the file. */
export const isDropped = (id: string): boolean => dropped.has(id);

export function dropFiles(ids: readonly string[]) {
  if (!ids.length) return;
  for (const id of ids) dropped.add(id);
  queue.run(() => fileStore.remove(ids.map((id) => placeOf(id).path))).catch(() => undefined);
}

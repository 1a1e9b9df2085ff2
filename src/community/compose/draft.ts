import { accountCopy } from '@/core/storage/device_copy';
import { mediaCache } from '@/core/storage/media_cache';
import { readObjects } from '@/core/values/list_readers';
import { exactTextOf, isJsonObject, textOf } from '@/core/values/readers';
import { fileStore } from '@/platform/file_store';
import type { LocalFile } from '@/platform/files';
import { ComposerMedia } from './composer_media';

/** What somebody has written and not posted. */
export interface Draft {
  text: string;
  gameId: string;
  media: readonly ComposerMedia[];
}

interface KeptDraft extends Omit<Draft, 'media'> {
  media: { id: string; isVideo: boolean; assetId?: string }[];
}

const copy = accountCopy('moment_draft_v1', (stored): KeptDraft | undefined => {
  if (!isJsonObject(stored)) return undefined;
  return {
    text: exactTextOf(stored.text),
    gameId: textOf(stored.gameId),
    media: readObjects(stored.media, ({ id, isVideo, assetId }) => ({
      id: textOf(id),
      isVideo: isVideo === true,
      assetId: textOf(assetId) || undefined,
    })),
  };
});

const parts = ['picked', 'file', 'cover'] as const;

/** Larger ones cannot be posted, and a phone may not have the room. */
const LARGEST = 50 * 1024 * 1024;

const placeOf = (id: string, part: (typeof parts)[number]) =>
  mediaCache.stableMediaFile({
    namespace: 'moment_draft',
    scope: 'account',
    stableKey: `${id}:${part}`,
    fileName: id,
  });

/** Texts are small and kept with every change; files when they are picked, and once they are smaller. */
export const keepDraft = ({ media, ...draft }: Draft) =>
  copy.keep({ ...draft, media: media.map(({ id, isVideo, assetId }) => ({ id, isVideo, assetId })) });

/** Large files take a while to store. Who leaves the page and returns finds them here. */
const atHand = new Map<string, LocalFile>();

const removeParts = (ids: readonly string[], names: readonly (typeof parts)[number][]) =>
  fileStore.remove(ids.flatMap((id) => names.map((name) => placeOf(id, name).path))).catch(() => undefined);

const keepFile = async (id: string, part: (typeof parts)[number], file: LocalFile | undefined) => {
  if (file && file.size <= LARGEST) await placeOf(id, part).write(file);
};

/** A full device just does not keep them. */
export async function keepDraftFiles({ id, file, cover }: ComposerMedia): Promise<void> {
  atHand.delete(id);
  await Promise.all([keepFile(id, 'file', file), keepFile(id, 'cover', cover)]).then(
    () => removeParts([id], ['picked']),
    () => undefined,
  );
}

/** One after another: together they could be more than a phone can hold. */
export async function keepPickedFiles(media: readonly ComposerMedia[]): Promise<void> {
  for (const { id, picked } of media) if (picked) atHand.set(id, picked);
  for (const item of media) {
    if (item.isPreparing) await keepFile(item.id, 'picked', item.picked).catch(() => undefined);
  }
}

export function dropDraftFiles(media: readonly ComposerMedia[]) {
  const ids = media.map(({ id }) => id);
  for (const id of ids) atHand.delete(id);
  return removeParts(ids, parts);
}

/** What was left behind last time, without files that the device has lost. */
export async function readDraft(): Promise<Draft | undefined> {
  const kept = copy.read();
  if (!kept) return undefined;
  const media = await Promise.all(
    kept.media.map(async ({ id, isVideo, assetId }) => {
      const [stored, file, cover] = await Promise.all(parts.map((part) => placeOf(id, part).read()));
      const picked = atHand.get(id) ?? stored;
      if (!file && !picked) return undefined;
      const item = new ComposerMedia({ isVideo, assetId, picked, id });
      item.showCover(cover);
      if (file) item.prepared(file);
      return item;
    }),
  ).catch(() => []);
  return { ...kept, media: media.flatMap((item) => item ?? []) };
}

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
  /** It was sent, and nobody knows whether it arrived. */
  isUncertain: boolean;
}

interface KeptDraft extends Omit<Draft, 'media'> {
  media: { id: string; isVideo: boolean; assetId?: string }[];
}

const copy = accountCopy('moment_draft_v1', (stored): KeptDraft | undefined => {
  if (!isJsonObject(stored)) return undefined;
  return {
    text: exactTextOf(stored.text),
    gameId: textOf(stored.gameId),
    isUncertain: stored.isUncertain === true,
    media: readObjects(stored.media, ({ id, isVideo, assetId }) => ({
      id: textOf(id),
      isVideo: isVideo === true,
      assetId: textOf(assetId) || undefined,
    })),
  };
});

const placeOf = (id: string, part: 'file' | 'cover') =>
  mediaCache.stableMediaFile({
    namespace: 'moment_draft',
    scope: 'account',
    stableKey: `${id}:${part}`,
    fileName: id,
  });

/** Texts are small and kept with every change; files once they are ready. */
export const keepDraft = ({ media, ...draft }: Draft) =>
  copy.keep({
    ...draft,
    media: media
      .filter(({ isPreparing }) => !isPreparing)
      .map(({ id, isVideo, assetId }) => ({ id, isVideo, assetId })),
  });

/** A full device just does not keep them. */
export async function keepDraftFiles({ id, file, cover }: ComposerMedia): Promise<void> {
  const keep = (part: 'file' | 'cover', content: LocalFile | undefined) =>
    content && placeOf(id, part).write(content);
  await Promise.all([keep('file', file), keep('cover', cover)]).catch(() => undefined);
}

export const dropDraftFiles = (media: readonly ComposerMedia[]) =>
  fileStore
    .remove(media.flatMap(({ id }) => [placeOf(id, 'file').path, placeOf(id, 'cover').path]))
    .catch(() => undefined);

/** What was left behind last time, without files that the device has lost. */
export async function readDraft(): Promise<Draft | undefined> {
  const kept = copy.read();
  if (!kept) return undefined;
  const media = await Promise.all(
    kept.media.map(async ({ id, isVideo, assetId }) => {
      const [file, cover] = await Promise.all([placeOf(id, 'file').read(), placeOf(id, 'cover').read()]);
      if (!file) return undefined;
      const item = new ComposerMedia(isVideo, assetId, id);
      item.showCover(cover);
      item.prepared(file);
      return item;
    }),
  ).catch(() => []);
  return { ...kept, media: media.flatMap((item) => item ?? []) };
}

import { activeAccountId } from '@/core/session/active_account';
import { mediaCache } from '@/core/storage/media_cache';
import { fileStore } from '@/platform/file_store';
import type { LocalFile } from '@/platform/files';
import { ComposerMedia } from './composer_media';

/** What a draft says of a picture or film; the files lie beside it. */
export type KeptMedia = Pick<ComposerMedia, 'id' | 'isVideo' | 'assetId'>;

const parts = ['picked', 'file', 'cover'] as const;
type Part = (typeof parts)[number];

/** Larger ones cannot be posted, and a phone may not have the room. */
const LARGEST = 50 * 1024 * 1024;

/** Large files take a while to store. Who leaves the page and returns finds them here. */
const atHand = new Map<string, LocalFile>();

/**
 * The pictures and films of a moment that is being written, kept on the device for whoever began it. They are
 * stored when they are picked, and once they are smaller.
 */
export class DraftFiles {
  private readonly accountId = activeAccountId();

  /** One after another: together they could be more than a phone can hold. */
  async keepPicked(media: readonly ComposerMedia[]): Promise<void> {
    for (const { id, picked } of media) if (picked) atHand.set(id, picked);
    for (const item of media) {
      if (item.isPreparing) await this.keepFile(item.id, 'picked', item.picked).catch(() => undefined);
    }
  }

  /** A full device just does not keep them. */
  async keep({ id, file, cover }: ComposerMedia): Promise<void> {
    atHand.delete(id);
    await Promise.all([this.keepFile(id, 'file', file), this.keepFile(id, 'cover', cover)]).then(
      () => this.remove([id], ['picked']),
      () => undefined,
    );
  }

  drop(media: readonly KeptMedia[]) {
    const ids = media.map(({ id }) => id);
    for (const id of ids) atHand.delete(id);
    return this.remove(ids, parts);
  }

  /** Leaves out what the device has lost. */
  async read(kept: readonly KeptMedia[]): Promise<ComposerMedia[]> {
    const media = await Promise.all(kept.map((item) => this.readOne(item))).catch(() => []);
    return media.flatMap((item) => item ?? []);
  }

  private async readOne({ id, isVideo, assetId }: KeptMedia): Promise<ComposerMedia | undefined> {
    const [stored, file, cover] = await Promise.all(parts.map((part) => this.placeOf(id, part).read()));
    const picked = atHand.get(id) ?? stored;
    if (!file && !picked) return undefined;
    const item = new ComposerMedia({ isVideo, assetId, picked, id });
    item.showCover(cover);
    if (file) item.prepared(file);
    return item;
  }

  private async keepFile(id: string, part: Part, file: LocalFile | undefined) {
    if (file && file.size <= LARGEST) await this.placeOf(id, part).write(file);
  }

  private remove(ids: readonly string[], names: readonly Part[]) {
    const paths = ids.flatMap((id) => names.map((name) => this.placeOf(id, name).path));
    return fileStore.remove(paths).catch(() => undefined);
  }

  private placeOf(id: string, part: Part) {
    return mediaCache.stableMediaFile({
      namespace: 'moment_draft',
      scope: 'account',
      accountId: this.accountId,
      stableKey: `${id}:${part}`,
      fileName: id,
    });
  }
}

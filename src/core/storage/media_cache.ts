import { fileStore, type StoredEntry } from '@/platform/file_store';
import { LocalFile } from '@/platform/files';
import { drawableFile } from '@/platform/huge_pictures';
import { protectedStore } from '@/platform/storage';
import { AppError, ArgumentError } from '../values/errors';
import { parseWebAddress } from '../values/readers';
import { TaskPool } from '../values/tasks';
import { activeAccountId } from './cache_store';
import { type DownloadOptions, downloadFile } from './media_download';

/** Whether media belong to an account or to the device. */
type MediaCacheScope = 'account' | 'global';

interface MediaPlace {
  /** The kind of media, such as "avatar". Some kinds are kept for a limited time. */
  namespace: string;
  scope?: MediaCacheScope;
  /** For the scope "account"; the active account when left out. */
  accountId?: string;
}

export interface MediaRequest extends MediaPlace {
  url: string;
  /** Identifies the content if its address changes from time to time. */
  cacheKey?: string;
}

export interface MediaCacheSummary {
  totalBytes: number;
  cleanableBytes: number;
  fileCount: number;
  cleanableFileCount: number;
}

interface FetchOptions extends DownloadOptions {
  /** For files that are passed on instead of drawn. Others are made safe to draw, which can change them. */
  isDocument?: boolean;
}

const DAY = 24 * 3_600_000;
const prefetches = new TaskPool(3);

function maxAgeOf(namespace: string): number {
  if (/^(community_|short_video_)/.test(namespace)) return 7 * DAY;
  // As long as the drafts themselves.
  return namespace === 'draft_file' ? 30 * DAY : Number.POSITIVE_INFINITY;
}

function accountFolder(accountId: string | undefined): string {
  const id = accountId?.trim() || activeAccountId();
  if (!id) throw new AppError('账号级媒体缓存需要活跃账号');
  return `account_${id}`;
}

function folderOf({ namespace, scope = 'global', accountId }: MediaPlace): string {
  const name = namespace.trim().toLowerCase();
  if (!/^[a-z0-9_-]+$/.test(name)) {
    throw new ArgumentError('仅支持字母、数字、下划线和短横线', 'namespace', namespace);
  }
  return `${scope === 'global' ? 'global' : accountFolder(accountId)}/${name}`;
}

function parseMediaUrl(text: string): URL {
  const url = parseWebAddress(text);
  if (!url) {
    throw new ArgumentError('必须是有效的 HTTP/HTTPS URL', 'url', text);
  }
  return url;
}

function extensionOf({ pathname }: URL): string {
  const extension =
    /\.([^./]*)$/
      .exec(pathname)?.[1]
      ?.toLowerCase()
      .replace(/[^a-z0-9]/g, '') ?? '';
  return extension && extension.length <= 21 ? `.${extension}` : '.data';
}

function keyOf(request: MediaRequest): string {
  const url = parseMediaUrl(request.url);
  const name = request.cacheKey ? `stable:${request.cacheKey}` : `url:${url.href}`;
  return `${folderOf(request)}/${name}${extensionOf(url)}`;
}

/** Whether a file may still be used. The namespace in its key decides how long; stale files can be deleted. */
function isFresh(key: string, size: number, modified: number): boolean {
  return size > 0 && Date.now() - modified <= maxAgeOf(key.split('/')[1] ?? '');
}

const ifFresh = (key: string, file: LocalFile | undefined) =>
  file && isFresh(key, file.size, file.lastModified) ? file : undefined;

const downloads = new Map<string, Promise<LocalFile>>();

async function download(key: string, url: string, options?: FetchOptions): Promise<LocalFile> {
  const downloaded = await downloadFile(url, options);
  const blob = options?.isDocument ? downloaded : await drawableFile(downloaded);
  if (!blob.size) throw new AppError('媒体下载结果为空');
  const name = blob instanceof File ? blob.name : new URL(url).pathname.split('/').pop() || 'media';
  const asIs = () => LocalFile.from(blob, name);
  // A full device, or an account removed meanwhile, still gets to show the picture.
  return downloads.has(key) ? fileStore.write(key, blob, name).catch(asIs) : asIs();
}

const DOWNLOAD = /^[^/]+\/[^/]+\/(url|stable):/;

const cleanableEntries = (entries: StoredEntry[]) =>
  entries.filter(({ key, size, modified }) => !isFresh(key, size, modified));

const bytesOf = (entries: StoredEntry[]) => entries.reduce((sum, { size }) => sum + size, 0);

/** Caches downloaded pictures, sounds, videos and animations on the device. */
export const mediaCache = {
  /** Returns the stored file or downloads it. Calls for the same file share one download. */
  async fetchCachedMedia(request: MediaRequest, options?: FetchOptions): Promise<LocalFile> {
    const key = keyOf(request);
    const running = downloads.get(key);
    if (running) return running;
    const file = fileStore
      .read(key)
      .catch(() => undefined)
      .then((stored) => ifFresh(key, stored) ?? download(key, request.url, options))
      .finally(() => downloads.delete(key));
    downloads.set(key, file);
    return file;
  },

  /** The stored file if it is in memory. Observable: views update once it has been downloaded. */
  cachedFileNow(request: MediaRequest): LocalFile | undefined {
    try {
      const key = keyOf(request);
      return ifFresh(key, fileStore.now(key));
    } catch {
      return undefined;
    }
  },

  /** The stored file; never downloads. */
  async storedMedia(request: MediaRequest): Promise<LocalFile | undefined> {
    const key = keyOf(request);
    return ifFresh(key, await fileStore.read(key));
  },

  /** Stores a file that the app has just uploaded, to save its download. Ignored on a full device. */
  async keep(request: MediaRequest, file: LocalFile): Promise<void> {
    await fileStore.write(keyOf(request), file, file.name).catch(() => undefined);
  },

  removeMedia: async (request: MediaRequest) => fileStore.remove([keyOf(request)]),

  /** A cached file that does not come from a web address, such as a chat message's. */
  stableMediaFile(place: MediaPlace & { stableKey: string; fileName: string }) {
    const stableKey = place.stableKey.trim();
    if (!stableKey) throw new ArgumentError('stableKey 不能为空', 'stableKey', place.stableKey);
    const key = `${folderOf(place)}/external:${stableKey}`;
    return {
      /** The name under which the chat service reads and writes the file. */
      path: key,
      read: async () => ifFresh(key, await fileStore.read(key)),
      write: (blob: Blob) => fileStore.write(key, blob, place.fileName),
    };
  },

  /** Downloads files that will be needed soon. Failures are ignored: the view that needs the file retries. */
  async prefetchMedia(requests: MediaRequest[]): Promise<void> {
    const fetchOne = (request: MediaRequest) => prefetches.run(() => mediaCache.fetchCachedMedia(request));
    await Promise.allSettled(requests.map(fetchOne));
  },

  /** Frees space on a full device by removing files that can be downloaded again. */
  async removeDownloads(): Promise<void> {
    const keys = (await fileStore.entries()).map(({ key }) => key);
    await fileStore.remove(keys.filter((key) => DOWNLOAD.test(key)));
  },

  async removeAccountMedia(accountId: string): Promise<void> {
    if (!accountId.trim()) throw new ArgumentError('accountId 不能为空', 'accountId', accountId);
    const isTheirs = (key: string) => key.startsWith(`${accountFolder(accountId)}/`);
    for (const key of downloads.keys()) if (isTheirs(key)) downloads.delete(key);
    await fileStore.remove((await fileStore.entries()).map(({ key }) => key).filter(isTheirs));
  },

  async scanMediaCache(): Promise<MediaCacheSummary> {
    const entries = await fileStore.entries();
    const cleanable = cleanableEntries(entries);
    return {
      totalBytes: bytesOf(entries),
      cleanableBytes: bytesOf(cleanable),
      fileCount: entries.length,
      cleanableFileCount: cleanable.length,
    };
  },

  /** Deletes what `scanMediaCache` counts as cleanable. */
  async deleteExpiredMedia(): Promise<void> {
    await fileStore.remove(cleanableEntries(await fileStore.entries()).map(({ key }) => key));
  },
};

protectedStore.makeRoom = mediaCache.removeDownloads;

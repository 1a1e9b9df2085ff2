import { makeAutoObservable } from 'mobx';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { fileStore } from '@/platform/file_store';
import type { LocalFile } from '@/platform/files';

const RETRY_DELAYS = [900, 2000, 5000];
const MOST_REPAIRS = 2;

const isWebAddress = (url: string) => /^https?:$/.test(URL.parse(url)?.protocol ?? '');

async function forget(file: LocalFile) {
  const entries = await fileStore.entries();
  await fileStore.remove(entries.map(({ key }) => key).filter((key) => fileStore.now(key) === file));
}

/** Finds a picture of the network: at hand, on the device, by download, or else by its bare address. */
export class PictureSource {
  private fetched: LocalFile | undefined;
  /** Some servers let a page show their pictures but not read them. */
  private isDirect = false;
  private isHopeless = false;
  private retries = 0;
  private repairs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly request: MediaRequest) {
    makeAutoObservable<PictureSource, 'request' | 'timer'>(
      this,
      { request: false, timer: false },
      { autoBind: true, deep: false },
    );
  }

  /** Where it can be drawn from now, if anywhere. Also hears of downloads that others started. */
  get address(): string | undefined {
    if (this.isHopeless) return undefined;
    return this.file?.address ?? (this.isDirect ? this.request.url : undefined);
  }

  private get file(): LocalFile | undefined {
    return mediaCache.cachedFileNow(this.request) ?? this.fetched;
  }

  async load() {
    if (this.file || !isWebAddress(this.request.url)) return;
    try {
      this.fetched = await mediaCache.fetchCachedMedia(this.request);
    } catch {
      this.isDirect = true;
    }
  }

  /** What stands at the address cannot be drawn: a damaged file is fetched anew, a lost connection waited for. */
  async broken() {
    const damaged = this.file;
    if (!damaged) {
      this.isDirect = false;
      const delay = RETRY_DELAYS[this.retries++];
      if (delay !== undefined) this.timer = setTimeout(this.load, delay);
      return;
    }
    if (this.repairs++ === MOST_REPAIRS) {
      this.isHopeless = true;
      return;
    }
    this.fetched = undefined;
    await forget(damaged).catch(() => undefined);
    await this.load();
  }

  stop() {
    clearTimeout(this.timer);
  }
}

import { makeObservable, observableRef } from 'mobx';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { BackgroundRetries } from '@/core/values/background_retries';
import { isWebAddress } from '@/core/values/readers';
import { TaskPool } from '@/core/values/tasks';
import type { LocalFile } from '@/platform/files';
import { isFirstFrame } from '@/platform/huge_pictures';
import { drawnPictures } from './drawn_pictures';

const downloads = new TaskPool(12);
const RETRY_DELAYS = [900, 2000, 5000];

/** Retries pictures that still failed after these delays. */
const retries = new BackgroundRetries();

/**
 * A picture of the network, drawn from its copy on the device. Drawn from its own address, a new one could be an SVG
 * that freezes the app.
 */
export class PictureSource {
  private file: LocalFile | undefined;
  private isDirect: boolean;
  private failures = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isStopped = false;

  constructor(private readonly request: MediaRequest) {
    this.isDirect = drawnPictures.wasDrawnEarlier(request.url);
    this.file = this.isDirect ? undefined : mediaCache.cachedFileNow(request);
    // Lists create hundreds of these. Observing only what is needed is seven times as fast.
    makeObservable<PictureSource, 'file' | 'isDirect' | 'failures'>(this, {
      file: observableRef,
      isDirect: observableRef,
      failures: observableRef,
    });
  }

  /** Undefined until loaded. */
  get address(): string | undefined {
    return this.isDirect ? this.request.url : this.file?.address;
  }

  /** The picture takes a while, if it comes at all. */
  get isLost(): boolean {
    return this.failures > RETRY_DELAYS.length || !isWebAddress(this.request.url);
  }

  /** Called when the picture is shown, for the first time or again. */
  readonly load = async () => {
    this.isStopped = false;
    if (this.address || !isWebAddress(this.request.url)) return;
    await downloads.run(async () => {
      // The row may have scrolled away while others were loading.
      if (this.isStopped) return;
      this.file = await mediaCache.fetchCachedMedia(this.request).catch(() => undefined);
      if (!this.file) this.retryLater();
    });
  };

  drawn() {
    retries.cancel(this);
    if (!this.file || !isFirstFrame(this.file)) drawnPictures.add(this.request.url);
  }

  /** Falls back to the copy, and downloads a damaged copy again. */
  async broken() {
    if (this.isDirect) {
      this.isDirect = false;
      return this.load();
    }
    this.file = undefined;
    await mediaCache.removeMedia(this.request).catch(() => undefined);
    this.retryLater();
  }

  private retryLater() {
    if (this.isStopped) return;
    clearTimeout(this.timer);
    const delay = RETRY_DELAYS[this.failures++];
    if (delay === undefined) retries.schedule(this, this.load);
    else this.timer = setTimeout(this.load, delay);
  }

  readonly stop = () => {
    this.isStopped = true;
    clearTimeout(this.timer);
    retries.cancel(this);
  };
}

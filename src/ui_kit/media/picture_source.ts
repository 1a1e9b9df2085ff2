import { makeObservable, observableRef, reaction } from 'mobx';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { isWebAddress } from '@/core/values/readers';
import { connectivity } from '@/platform/connectivity';
import type { LocalFile } from '@/platform/files';

const RETRY_DELAYS = [900, 2000, 5000];

/** Such an address is another one each time, so that the browser fetches the picture anew. */
const isSigned = ({ url, cacheKey }: MediaRequest) => Boolean(cacheKey) && url.includes('?');

/**
 * Finds a picture of the network where it lies, since nothing draws faster than what the browser keeps by
 * itself. The copy on the device helps out without a connection, and where an address is signed.
 */
export class PictureSource {
  private copy: LocalFile | undefined;
  private isDirect: boolean;
  private hasLookedForCopy = false;
  private retries = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private stopListening: (() => void) | undefined;

  constructor(private readonly request: MediaRequest) {
    this.copy = isSigned(request) ? mediaCache.cachedFileNow(request) : undefined;
    this.isDirect = isWebAddress(request.url) && !isSigned(request);
    // A list makes hundreds of them, and to observe no more than needed is seven times as fast.
    makeObservable<PictureSource, 'copy' | 'isDirect' | 'retries'>(this, {
      copy: observableRef,
      isDirect: observableRef,
      retries: observableRef,
    });
  }

  /** Where it can be drawn from now, if anywhere. */
  get address(): string | undefined {
    return this.copy?.address ?? (this.isDirect ? this.request.url : undefined);
  }

  /** Nothing more is tried until another connection comes. */
  get isLost(): boolean {
    return !this.address && (this.retries > RETRY_DELAYS.length || !isWebAddress(this.request.url));
  }

  async load() {
    if (this.address || !isWebAddress(this.request.url)) return;
    await this.lookForCopy();
    this.isDirect = true;
  }

  /** It stands on the screen. */
  drawn() {
    if (!this.copy) mediaCache.keepLater(this.request);
  }

  /** What stands at the address cannot be drawn: a damaged copy is dropped, a lost connection waited for. */
  async broken() {
    if (this.copy) {
      this.copy = undefined;
      this.isDirect = true;
      await mediaCache.removeMedia(this.request).catch(() => undefined);
      return;
    }
    this.isDirect = false;
    if (!this.hasLookedForCopy) await this.lookForCopy();
    const delay = this.copy ? undefined : RETRY_DELAYS[this.retries++];
    if (delay !== undefined) this.timer = setTimeout(this.tryAgain, delay);
    if (!this.copy) this.stopListening ??= reaction(() => connectivity.kinds, this.startOver);
  }

  private async lookForCopy() {
    this.hasLookedForCopy = true;
    this.copy = await mediaCache.storedMedia(this.request).catch(() => undefined);
  }

  private readonly tryAgain = () => {
    this.isDirect = true;
  };

  private readonly startOver = () => {
    if (this.address) return;
    clearTimeout(this.timer);
    this.retries = 0;
    this.isDirect = true;
  };

  readonly stop = () => {
    clearTimeout(this.timer);
    this.stopListening?.();
    this.stopListening = undefined;
  };
}

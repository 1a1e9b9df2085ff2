import { makeObservable, observableRef } from 'mobx';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { isWebAddress } from '@/core/values/readers';
import { SecondTries } from '@/core/values/second_tries';
import type { LocalFile } from '@/platform/files';

const RETRY_DELAYS = [900, 2000, 5000];

/** For the pictures that none of these has brought. */
const secondTries = new SecondTries();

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
  private isStopped = false;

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

  /** It will take a while, if it comes at all. */
  get isLost(): boolean {
    return this.retries > RETRY_DELAYS.length || !(this.address || isWebAddress(this.request.url));
  }

  /** It is shown, for the first time or again. */
  async load() {
    this.isStopped = false;
    if (this.address || !isWebAddress(this.request.url)) return;
    await this.lookForCopy();
    this.isDirect = true;
  }

  /** It stands on the screen. */
  drawn() {
    secondTries.forget(this);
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
    if (this.copy || this.isStopped) return;
    const delay = RETRY_DELAYS[this.retries++];
    if (delay === undefined) secondTries.note(this, this.tryAgain);
    else this.timer = setTimeout(this.tryAgain, delay);
  }

  private async lookForCopy() {
    this.hasLookedForCopy = true;
    this.copy = await mediaCache.storedMedia(this.request).catch(() => undefined);
  }

  private readonly tryAgain = () => {
    this.isDirect = true;
  };

  readonly stop = () => {
    this.isStopped = true;
    clearTimeout(this.timer);
    secondTries.forget(this);
  };
}

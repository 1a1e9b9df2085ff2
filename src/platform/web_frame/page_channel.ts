import { lookUp } from '@/core/values/readers';

/** Answers a call of the page. The origin comes from the browser and cannot be forged. */
type PageCall = (args: unknown[], origin: string) => unknown;

/** More calls than this within a second are ignored: a page could freeze the app with them. */
const MAX_CALLS_PER_SECOND = 100;

/**
 * Answers the calls that a frame's page makes through `page_script.js`. It belongs to the screen model,
 * because the frame continues to call while the app's page is covered and has no effects.
 */
export class PageChannel {
  private frame: HTMLIFrameElement | undefined;
  /** The address to load once the frame is blank. */
  private next: string | undefined;
  /** The second in which the last call came, and how many have come in it. */
  private second = 0;
  private callCount = 0;

  constructor(private readonly answers: Readonly<Record<string, PageCall>>) {
    addEventListener('message', this.hear);
  }

  readonly close = () => removeEventListener('message', this.hear);

  readonly attach = (frame: HTMLIFrameElement | null) => {
    this.frame = frame ?? this.frame;
  };

  /** Adds no entry to the browser's history, unlike a new frame. */
  load(address: string) {
    // With a "#", the browser would only scroll the page that is already open.
    this.next = address.includes('#') ? address : undefined;
    this.replace(this.next ? 'about:blank' : address);
  }

  /** Called when the frame has loaded something. Returns whether that is a page. */
  hasLoaded(): boolean {
    if (!this.next) return true;
    if (this.isBlank) {
      this.replace(this.next);
      this.next = undefined;
    }
    return false;
  }

  private replace(address: string) {
    this.frame?.contentWindow?.location.replace(address);
  }

  /** Ends the page at once. */
  drop() {
    this.frame?.remove();
  }

  /** Takes the focus from the page's fields. */
  readonly blur = () => this.frame?.blur();

  /** Nothing has loaded yet, not even the browser's error page. */
  get isBlank() {
    return Boolean(this.frame?.contentDocument);
  }

  /** Ignores messages from frames inside the page. */
  private readonly hear = async ({ source, origin, data, ports: [reply] }: MessageEvent) => {
    if (!reply || !source || source !== this.frame?.contentWindow || this.isFlooded()) return;
    const answer = lookUp(this.answers, data?.name);
    reply.postMessage(await answer?.(Array.isArray(data.args) ? data.args : [], origin));
  };

  private isFlooded(): boolean {
    const second = Math.trunc(performance.now() / 1000);
    this.callCount = second === this.second ? this.callCount + 1 : 1;
    this.second = second;
    return this.callCount > MAX_CALLS_PER_SECOND;
  }
}

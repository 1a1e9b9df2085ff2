import { lookUp } from '@/core/values/readers';

/** What a page asked for by name, with the origin that the browser vouches for. */
type PageCall = (args: unknown[], origin: string) => unknown;

/** More calls than this within a second are ignored: a page could freeze the app with them. */
const MOST_CALLS_A_SECOND = 100;

/**
 * Hears what the page in one frame tells by `page_script.js`, and answers it. It belongs to a screen model: a
 * covered page has no effects, but its frame still talks.
 */
export class PageChannel {
  private frame: HTMLIFrameElement | undefined;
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

  /** Leaves no entry behind in the browser's history, unlike a new frame. */
  load(address: string) {
    this.frame?.contentWindow?.location.replace(address);
  }

  /** Ends the page at once. */
  drop() {
    this.frame?.remove();
  }

  /** Takes the keyboard from whatever field the page has under its cursor. */
  readonly blur = () => this.frame?.blur();

  /** Nothing has come since the frame was made: neither a page nor the browser's word that there is none. */
  get isBlank() {
    return Boolean(this.frame?.contentDocument);
  }

  /** Only the page itself is heard, not the frames that it contains. */
  private readonly hear = async ({ source, origin, data, ports: [reply] }: MessageEvent) => {
    if (!reply || !source || source !== this.frame?.contentWindow || this.isFlooded()) return;
    const answer = lookUp(this.answers, data?.name);
    reply.postMessage(await answer?.(Array.isArray(data.args) ? data.args : [], origin));
  };

  private isFlooded(): boolean {
    const second = Math.trunc(performance.now() / 1000);
    this.callCount = second === this.second ? this.callCount + 1 : 1;
    this.second = second;
    return this.callCount > MOST_CALLS_A_SECOND;
  }
}

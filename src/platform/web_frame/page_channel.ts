import { lookUp } from '@/core/values/readers';

/** What a page asked for by name, with the origin that the browser vouches for. */
type PageCall = (args: unknown[], origin: string) => unknown;

/**
 * Hears what the page in one frame tells by `page_script.js`, and answers it. It belongs to a screen model: a
 * covered page has no effects, but its frame still talks.
 */
export class PageChannel {
  private frame: HTMLIFrameElement | undefined;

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
    if (!reply || !source || source !== this.frame?.contentWindow) return;
    const answer = lookUp(this.answers, data?.name);
    reply.postMessage(await answer?.(Array.isArray(data.args) ? data.args : [], origin));
  };
}

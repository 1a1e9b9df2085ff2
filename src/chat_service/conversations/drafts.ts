import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, textOf } from '@/core/values/readers';

type Texts = Readonly<Record<string, string>>;

const copy = accountCopy<Texts>('im_conversation_drafts', (stored) =>
  isJsonObject(stored)
    ? Object.fromEntries(
        Object.entries(stored).flatMap(([id, text]) => (textOf(text) ? [[id, String(text)]] : [])),
      )
    : undefined,
);

/** What was typed on this device and not sent, by conversation. */
class Drafts {
  private known: Texts | undefined;

  constructor() {
    new SessionScope(() => {
      this.known = undefined;
    });
  }

  get(conversationId: string): string | undefined {
    this.known ??= copy.read() ?? {};
    return this.known[conversationId];
  }

  /** Exactly as it was typed; without a text there is no draft any more. */
  keep(conversationId: string, text: string | undefined) {
    if (text === this.get(conversationId)) return;
    // Another window may have kept drafts of its own since.
    const { [conversationId]: _, ...others } = copy.read() ?? {};
    this.known = text ? { ...others, [conversationId]: text } : others;
    copy.keep(this.known);
  }
}

export const drafts = new Drafts();

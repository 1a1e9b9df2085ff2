import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import { isJsonObject, textOf } from '@/core/values/readers';

type Texts = Readonly<Record<string, string>>;

const copy = accountCopy<Texts>('im_conversation_drafts', (stored) =>
  isJsonObject(stored)
    ? Object.fromEntries(
        Object.entries(stored).flatMap(([id, text]) => (textOf(text) ? [[id, String(text)]] : [])),
      )
    : undefined,
);

/** Conversations whose local draft is not synced with the chat service yet. */
const unshared = accountCopy('im_unshared_drafts', readTexts);

/** The drafts on this device, by conversation. */
class Drafts {
  private known: Texts | undefined;

  constructor() {
    new SessionScope(() => {
      this.known = undefined;
    });
    copy.onOtherWindow(() => {
      this.known = undefined;
    });
  }

  get(conversationId: string): string | undefined {
    this.known ??= copy.read() ?? {};
    return this.known[conversationId];
  }

  /** Keeps the text exactly as typed. An empty text deletes the draft. */
  keep(conversationId: string, text: string | undefined) {
    if (text === this.get(conversationId)) return;
    // Another window may have written drafts since.
    const { [conversationId]: _, ...others } = copy.read() ?? {};
    this.known = text ? { ...others, [conversationId]: text } : others;
    copy.keep(this.known);
    this.noteUnshared(conversationId, true);
  }

  /** The conversations whose draft is to be sent to the chat service. */
  get unshared(): readonly string[] {
    return unshared.read() ?? [];
  }

  /** The chat service has accepted this text and syncs it to other devices. */
  share(conversationId: string, text: string | undefined) {
    if (text === this.get(conversationId)) this.noteUnshared(conversationId, false);
  }

  /** Merges the draft of the chat service, which another device may have changed or sent. */
  compare(conversationId: string, remote: string | undefined): string | undefined {
    const own = this.get(conversationId);
    if (own?.trim() === remote || this.unshared.includes(conversationId)) return own;
    this.forget(conversationId);
    return remote;
  }

  /** The draft was replaced or deleted at the chat service. */
  forget(conversationId: string) {
    this.keep(conversationId, undefined);
    this.noteUnshared(conversationId, false);
  }

  private noteUnshared(conversationId: string, isUnshared: boolean) {
    const ids = this.unshared;
    if (ids.includes(conversationId) === isUnshared) return;
    unshared.keep(isUnshared ? [...ids, conversationId] : ids.filter((id) => id !== conversationId));
  }
}

export const drafts = new Drafts();

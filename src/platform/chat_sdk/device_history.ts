import { answerOf, inTransaction } from '../database';
import type { Message } from './records';

/** A removed message leaves a placeholder, because a missing number counts as a gap. */
type Kept = Message | { isRemoved: true; seq: string };

/** Stored among the notes. No message has this id. */
const ARCHIVE = 'archive';

const BOTH = ['chat_notes', 'chat_messages'] as const;

const everythingOf = (owner: string) => IDBKeyRange.bound([owner], [owner, []]);

/** Sorts the newest messages first. */
const keyOf = (owner: string, { conversationId, seq }: Message) => [owner, conversationId, -seq];

const conversationRange = (owner: string, conversationId: string) =>
  IDBKeyRange.bound([owner, conversationId], [owner, conversationId, 0]);

/** Deletes the chats of all other chat user ids, which have signed out of this device. */
export const keepChatsOnlyOf = (owners: readonly string[]) => {
  const kept = [...new Set(owners)].sort();
  // The ranges before, between and after the keys of these owners. Arrays sort after all texts.
  const others = [...kept, []].map((next, index) =>
    IDBKeyRange.bound(index ? [kept[index - 1], []] : [], [next], true, true),
  );
  return quietly(
    inTransaction([...BOTH], 'readwrite', (...stores) =>
      Promise.all(stores.flatMap((store) => others.map((range) => answerOf(store.delete(range))))),
    ),
  );
};

/**
 * The local cache of an account's messages, and notes on single messages. Storage errors are ignored, because
 * everything can be fetched again.
 */
export class DeviceHistory {
  private owner = '';
  private notes = new Map<string, string>();

  async open(owner: string): Promise<void> {
    this.owner = owner;
    this.notes = new Map();
    const range = everythingOf(owner);
    const notes = await quietly(
      inTransaction(['chat_notes'], 'readonly', (store) =>
        Promise.all([answerOf(store!.getAllKeys(range)), answerOf<string[]>(store!.getAll(range))]),
      ),
    );
    if (!notes || owner !== this.owner) return;
    const [keys, texts] = notes;
    this.notes = new Map(keys.map((key, index) => [(key as string[])[1]!, texts[index]!]));
  }

  /** Clears the cache if the chat service has a new store. */
  async belongTo(archive: string): Promise<void> {
    if (this.noteOn(ARCHIVE) === archive) return;
    this.notes.clear();
    await quietly(
      inTransaction([...BOTH], 'readwrite', (...stores) =>
        Promise.all(stores.map((store) => answerOf(store.delete(everythingOf(this.owner))))),
      ),
    );
    await this.writeNote(ARCHIVE, archive);
  }

  /** Notes are kept in memory because they are needed synchronously. */
  noteOn = (msgId: string): string => this.notes.get(msgId) ?? '';

  async writeNote(msgId: string, text: string): Promise<void> {
    this.notes.set(msgId, text);
    await quietly(
      inTransaction(['chat_notes'], 'readwrite', (store) => answerOf(store!.put(text, [this.owner, msgId]))),
    );
  }

  keep(messages: Message[]): void {
    this.write(messages, (message) => message);
  }

  remove(messages: Message[]): void {
    this.write(messages, ({ seq }) => ({ isRemoved: true, seq }));
  }

  clear(conversationId: string): void {
    const range = conversationRange(this.owner, conversationId);
    void quietly(inTransaction(['chat_messages'], 'readwrite', (store) => answerOf(store!.delete(range))));
  }

  /**
   * Returns up to `count` messages, newest first. Stops at the first gap.
   */
  async newest(conversationId: string, count: number): Promise<Message[]> {
    const kept = await this.read(conversationRange(this.owner, conversationId), count);
    let next = Number(kept[0]?.seq);
    const end = kept.findIndex(({ seq }) => Number(seq) !== next--);
    return messagesOf(end < 0 ? kept : kept.slice(0, end));
  }

  async find(matches: (message: Message) => boolean, conversationId?: string): Promise<Message[]> {
    const { owner } = this;
    const range = conversationId ? conversationRange(owner, conversationId) : everythingOf(owner);
    return messagesOf(await this.read(range)).filter(matches);
  }

  private async read(range: IDBKeyRange, count?: number): Promise<Kept[]> {
    const kept = await quietly(
      inTransaction(['chat_messages'], 'readonly', (store) => answerOf<Kept[]>(store!.getAll(range, count))),
    );
    return kept ?? [];
  }

  private write(messages: Message[], toKept: (message: Message) => Kept) {
    const { owner } = this;
    const sent = messages.filter(({ seq }) => Number(seq) > 0);
    if (!sent.length) return;
    void quietly(
      inTransaction(['chat_messages'], 'readwrite', (store) =>
        Promise.all(sent.map((message) => answerOf(store!.put(toKept(message), keyOf(owner, message))))),
      ),
    );
  }
}

const messagesOf = (kept: Kept[]) => kept.filter((entry): entry is Message => !('isRemoved' in entry));

const quietly = <T>(work: Promise<T>): Promise<T | undefined> => work.catch(() => undefined);

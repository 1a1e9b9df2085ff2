import type { ChatMessage } from './chat_message';

/** Merges two lists in order. New data is added to known messages. */
export function mergeMessages(known: readonly ChatMessage[], news: readonly ChatMessage[]): ChatMessage[] {
  const byId = new Map(known.map((message) => [message.id, message]));
  for (const message of news) {
    const before = byId.get(message.id);
    byId.set(message.id, before ? changedMessage(before, newsIn(message)) : message);
  }
  return inOrder([...byId.values()]);
}

/**
 * The fields of an update that have a value. The chat service does not repeat local paths and read counts, so missing
 * values must not overwrite known ones.
 */
export const newsIn = (message: ChatMessage): Partial<ChatMessage> =>
  Object.fromEntries(
    Object.entries(message).filter(([key, value]) => key === 'progress' || saysSomething(value)),
  );

/**
 * Applies an update. A sent message never becomes "sending" or "failed" again, and a recall is final. Returns the same
 * object if nothing changed, so that its row does not redraw.
 */
export function changedMessage(known: ChatMessage, news: Partial<ChatMessage>): ChatMessage {
  const isOutdated = known.seq > 0 && (news.status === 'sending' || news.status === 'failed');
  const isNew = Object.entries(news).some(([key, value]) => !isSame(value, known[key as keyof ChatMessage]));
  if (isOutdated || !isNew) return known;
  return {
    ...known,
    ...news,
    status: known.status === 'revoked' ? 'revoked' : (news.status ?? known.status),
  };
}

/** Compares dates, lists and payloads by value. */
const isSame = (one: unknown, other: unknown) =>
  one === other || (typeof one === 'object' && JSON.stringify(one) === JSON.stringify(other));

function saysSomething(value: unknown): boolean {
  if (typeof value === 'number') return value > 0;
  if (value instanceof Date) return true;
  return typeof value === 'object' && value !== null ? Object.keys(value).length > 0 : Boolean(value);
}

export const inOrder = (messages: readonly ChatMessage[]) => messages.toSorted(byPlace);

/** Messages in flight come last, the others are ordered by time and sequence number. */
const byPlace = (one: ChatMessage, other: ChatMessage) =>
  Number(one.status === 'sending') - Number(other.status === 'sending') ||
  one.time.getTime() - other.time.getTime() ||
  (one.seq || Number.POSITIVE_INFINITY) - (other.seq || Number.POSITIVE_INFINITY) ||
  one.random - other.random ||
  (one.id < other.id ? -1 : 1);

import type { ChatMessage } from './chat_message';

/** The messages of both lists in their order. What is new about a known one is added to what was known. */
export function mergeMessages(known: readonly ChatMessage[], news: readonly ChatMessage[]): ChatMessage[] {
  const byId = new Map(known.map((message) => [message.id, message]));
  for (const message of news) {
    const before = byId.get(message.id);
    byId.set(message.id, before ? changedMessage(before, newsIn(message)) : message);
  }
  return inOrder([...byId.values()]);
}

/**
 * What a record says about a message that is known already. The chat service does not repeat where a file lies
 * on this device, nor how many have read a message, and that is no reason to forget it.
 */
export const newsIn = (message: ChatMessage): Partial<ChatMessage> =>
  Object.fromEntries(
    Object.entries(message).filter(([key, value]) => key === 'progress' || saysSomething(value)),
  );

/**
 * A message that has arrived was not lost after all, and a recall is for good. Without anything new it stays the
 * same object, and its row is not drawn again.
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

/** Dates, lists and payloads are the same when they say the same. */
const isSame = (one: unknown, other: unknown) =>
  one === other || (typeof one === 'object' && JSON.stringify(one) === JSON.stringify(other));

function saysSomething(value: unknown): boolean {
  if (typeof value === 'number') return value > 0;
  if (value instanceof Date) return true;
  return typeof value === 'object' && value !== null ? Object.keys(value).length > 0 : Boolean(value);
}

export const inOrder = (messages: readonly ChatMessage[]) => messages.toSorted(byPlace);

/** The chat service numbers the messages of a conversation. Those on their way come last. */
const byPlace = (one: ChatMessage, other: ChatMessage) =>
  Number(one.status === 'sending') - Number(other.status === 'sending') ||
  one.time.getTime() - other.time.getTime() ||
  (one.seq || Number.POSITIVE_INFINITY) - (other.seq || Number.POSITIVE_INFINITY) ||
  one.random - other.random ||
  (one.id < other.id ? -1 : 1);

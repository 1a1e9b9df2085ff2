import { byConversation, containsWord } from '../../../src/platform/chat_sdk/search';
import { refuse } from '../../routes';
import type { World } from '../../world';
import type { ChatCall, ChatCalls } from '../calls';
import { type Entry, entryOf, inboxesIn, newerThan, olderThan, sees } from '../inboxes';
import { type StoredMessage, threadsIn } from '../threads';
import { messageFor } from '../views';

export const historyReads: ChatCalls = {
  history(call) {
    const { world, me, text, int } = call;
    const entry = entryOf(world, me, { userId: text('userId'), groupId: text('groupId') });
    if (!entry)
      return text('groupId') ? refuse('群聊不存在或已解散', 10010) : { messages: [], finished: true };
    const count = int('count', 20);
    const found = pageOf(call, entry, count + 1);
    const page = found.slice(0, count).map((message) => messageFor(world, entry, message));
    return {
      messages: text('from') === 'cloudNewer' ? page.reverse() : page,
      finished: found.length <= count,
    };
  },

  findMessages: ({ world, me, texts }) =>
    seenBy(world, me, texts('ids')).map(({ entry, message }) => messageFor(world, entry, message)),

  mergedMessages({ world, me, text }) {
    const [found] = seenBy(world, me, [text('msgId')]);
    const { entry, message } = found ?? refuse('消息不存在', 10030);
    return (message.excerpt ?? []).map((inner) => messageFor(world, entry, inner));
  },

  searchMessages(call) {
    const { text, int } = call;
    const size = int('pageSize', 30);
    const start = Number(text('cursor')) || int('pageIndex') * size;
    const hits = search(call);
    const end = start + size;
    const page = hits.slice(start, end);
    return {
      total: hits.length,
      cursor: end < hits.length ? String(end) : '',
      items: byConversation(
        page.map(({ entry, message }) => messageFor(call.world, entry, message)),
        hits.map(({ entry }) => ({ conversationId: entry.id })),
      ),
    };
  },
};

/** Returns up to `count` messages before or after the anchor, nearest first. */
function pageOf({ world, text }: ChatCall, entry: Entry, count: number): StoredMessage[] {
  const anchor = threadsIn(world).find(text('anchor'));
  if (text('anchor') && anchor?.thread !== entry.thread) return [];
  const messages =
    text('from') === 'cloudNewer'
      ? newerThan(entry, anchor?.seq ?? 0)
      : olderThan(entry, anchor?.seq ?? Number.POSITIVE_INFINITY);
  const page: StoredMessage[] = [];
  for (const message of messages) if (page.push(message) === count) break;
  return page;
}

interface Hit {
  entry: Entry;
  message: StoredMessage;
}

/** The messages that the person may see, with their view of the conversation. */
export function seenBy(world: World, me: ChatCall['me'], msgIds: string[]): Hit[] {
  return msgIds.flatMap((id) => {
    const message = threadsIn(world).find(id);
    const entry = message && [...message.thread.entries].find(({ owner }) => owner === me);
    return entry && sees(entry, message) ? [{ entry, message }] : [];
  });
}

function search({ world, me, text, texts }: ChatCall): Hit[] {
  const hits: Hit[] = [];
  for (const entry of inboxesIn(world).of(me).values()) {
    if (text('conversationId') && entry.id !== text('conversationId')) continue;
    for (const message of olderThan(entry, Number.POSITIVE_INFINITY)) {
      if (!message.revoker && containsWord(message.content, texts('keywords'))) hits.push({ entry, message });
    }
  }
  return hits.sort((one, other) => other.message.serverTime - one.message.serverTime);
}

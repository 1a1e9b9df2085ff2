import { readInt } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { ChatAnswer, MessageSearch, MessageSearchPage } from '@/platform/chat_sdk/records';
import { checkSdkResult } from './chat_errors';
import { chatService } from './chat_service';
import type { ChatMessage } from './messages/chat_message';

/** What was found in one conversation. */
interface ConversationHits {
  conversationId: string;
  /** There can be more hits than messages. */
  count: number;
  /** Newest first. */
  messages: ChatMessage[];
}

interface ChatSearchResult {
  hits: ChatMessage[];
  total: number;
  /** Where the next page begins; none after the last one. */
  nextCursor?: string;
}

type SearchArea = Pick<MessageSearch, 'pageSize'> &
  Partial<Pick<MessageSearch, 'conversationId' | 'pageIndex' | 'cursor'>>;

type Items = MessageSearchPage['items'];

const HISTORY_PAGE = 30;

/**
 * Searches this device and the chat service at once, and gives what at least one of them found. When the chat
 * service cannot be asked, this device alone never says that there is nothing.
 */
export async function searchMessages(keyword: string, area: SearchArea) {
  const search = { pageIndex: 0, cursor: '', ...area, keywords: [keyword] };
  const [cloud, local] = await Promise.all([
    chatSdk.searchMessages('cloud', search).catch(asAnswer),
    chatSdk.searchMessages('local', search).catch(asAnswer),
  ]);
  const known = local.data?.items ?? [];
  const found =
    cloud.code === 0 || search.cursor || !known.length ? checkSdkResult(cloud, '搜索聊天记录') : undefined;
  const items = [...(found?.items ?? []), ...known];
  return {
    total: Math.max(found?.total ?? 0, local.data?.total ?? 0),
    cursor: found?.cursor ?? '',
    isEmpty: !items.length,
    conversations: mergeHits(
      items,
      keyword,
      area.conversationId && found?.cursor ? oldestIn(found.items) : 0,
    ),
  };
}

/** One page of the hits in a conversation. */
export async function searchChatHistory(
  conversationId: string,
  keyword: string,
  from = '',
): Promise<ChatSearchResult> {
  const wanted = keyword.trim();
  if (!wanted) return { hits: [], total: 0 };
  const [index, cursor = ''] = from.split('|');
  const pageIndex = readInt(index, 0);
  const found = await searchMessages(wanted, { conversationId, pageSize: HISTORY_PAGE, pageIndex, cursor });
  const hits = found.conversations.flatMap(({ messages }) => messages);
  const isLast = found.isEmpty || (pageIndex + 1) * HISTORY_PAGE >= found.total;
  const nextCursor = isLast ? undefined : `${pageIndex + 1}|${found.cursor}`;
  // A page can be all pictures of that name.
  if (!hits.length && nextCursor) return searchChatHistory(conversationId, keyword, nextCursor);
  return { hits, total: Math.max(found.total, hits.length), nextCursor };
}

/** Text as a search compares it: an emoji is found by its picture's name no more than a picture is. */
const foldText = (text: string) =>
  text
    .replace(/\[e:[^\]]*\]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

const asAnswer = (error: unknown): ChatAnswer<MessageSearchPage> => ({ code: -1, desc: String(error) });

/** In seconds. */
const oldestIn = (items: Items) =>
  Math.min(...items.flatMap(({ messages }) => messages.map(({ serverTime }) => serverTime)));

/** What is older than `since` comes with a later page. */
function mergeHits(items: Items, keyword: string, since: number): ConversationHits[] {
  const hits = new Map<string, { count: number; byId: Map<string, ChatMessage> }>();
  for (const { conversationId, count, messages } of items) {
    const known = hits.get(conversationId) ?? { count: 0, byId: new Map() };
    for (const message of messages.filter(({ serverTime }) => serverTime >= since).map(chatService.read)) {
      if (contains(message, foldText(keyword))) known.byId.set(message.id, message);
    }
    hits.set(conversationId, { ...known, count: Math.max(count, known.count, known.byId.size) });
  }
  return [...hits].map(([conversationId, { count, byId }]) => ({
    conversationId,
    count,
    messages: [...byId.values()].sort((one, other) => other.time.getTime() - one.time.getTime()),
  }));
}

function contains({ text, fileName, voiceText, translatedText }: ChatMessage, folded: string): boolean {
  const texts = [text, fileName, voiceText, translatedText].filter(Boolean);
  return folded !== '' && foldText(texts.join(' ')).includes(folded);
}

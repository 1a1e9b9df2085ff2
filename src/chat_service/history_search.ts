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

const HISTORY_PAGE = 30;

/** Searches this device and the chat service at once, and gives what at least one of them found. */
export async function searchMessages(keyword: string, area: SearchArea) {
  const search = { pageIndex: 0, cursor: '', ...area, keywords: [keyword] };
  const answers = await Promise.all(
    (['cloud', 'local'] as const).map((source) => chatSdk.searchMessages(source, search).catch(asAnswer)),
  );
  const good = answers.filter(({ code }) => code === 0);
  const pages = (good.length ? good : answers.slice(0, 1)).map((answer) =>
    checkSdkResult(answer, '搜索聊天记录'),
  );
  return {
    total: Math.max(...pages.map(({ total }) => total)),
    cursor: pages.map(({ cursor }) => cursor).find(Boolean) ?? '',
    isEmpty: pages.every(({ items }) => !items.length),
    conversations: mergeHits(pages, keyword),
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
  return {
    hits,
    total: Math.max(found.total, hits.length),
    nextCursor: isLast ? undefined : `${pageIndex + 1}|${found.cursor}`,
  };
}

/** Text as a search compares it: an emoji is found by its picture's name no more than a picture is. */
const foldText = (text: string) =>
  text
    .replace(/\[e:[^\]]*\]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

const asAnswer = (error: unknown): ChatAnswer<MessageSearchPage> => ({ code: -1, desc: String(error) });

function mergeHits(pages: MessageSearchPage[], keyword: string): ConversationHits[] {
  const hits = new Map<string, { count: number; byId: Map<string, ChatMessage> }>();
  for (const { conversationId, count, messages } of pages.flatMap(({ items }) => items)) {
    const known = hits.get(conversationId) ?? { count: 0, byId: new Map() };
    for (const message of messages.map(chatService.read)) {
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

import { when } from 'mobx';
import { readInt } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { ChatAnswer, MessageSearch, MessageSearchPage } from '@/platform/chat_sdk/records';
import { checkSdkResult } from './chat_errors';
import { chatService } from './chat_service';
import { chatLogin } from './login/chat_login';
import type { ChatMessage } from './messages/chat_message';

interface ChatSearchResult {
  hits: ChatMessage[];
  total: number;
  /** Undefined after the last page. */
  nextCursor?: string;
}

type SearchArea = Pick<MessageSearch, 'pageSize'> &
  Partial<Pick<MessageSearch, 'conversationId' | 'pageIndex' | 'cursor'>>;

const HISTORY_PAGE = 30;

const NO_NETWORK: ChatAnswer<MessageSearchPage> = { code: 20004, desc: 'Offline' };

/**
 * Searches the chat service, or the local cache if that fails or the chat is offline. The cache is only a fallback
 * because it may contain recalled messages. If it has no hits either, the error is thrown.
 */
export async function searchMessages(keyword: string, area: SearchArea) {
  const search = { pageIndex: 0, cursor: '', ...area, keywords: [keyword] };
  const offline = when(() => chatLogin.isOffline);
  const answer = await Promise.race([
    chatSdk.searchMessages('cloud', search),
    offline.then(() => NO_NETWORK),
  ]);
  offline.cancel();
  const local =
    answer.code && !search.cursor ? (await chatSdk.searchMessages('local', search)).data : undefined;
  const { items, ...found } = local?.items.length ? local : checkSdkResult(answer, '搜索聊天记录');
  return {
    ...found,
    isEmpty: !items.length,
    conversations: items.map(({ messages, ...item }) => ({
      ...item,
      messages: messages.map(chatService.read).filter((message) => contains(message, foldText(keyword))),
    })),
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
  // All hits on a page can be emoji that merely have this name.
  if (!hits.length && nextCursor) return searchChatHistory(conversationId, keyword, nextCursor);
  return { hits, total: Math.max(found.total, hits.length), nextCursor };
}

/** Normalises text for comparison, without the names of emoji. */
const foldText = (text: string) =>
  text
    .replace(/\[e:[^\]]*\]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

function contains({ text, fileName, voiceText, translatedText }: ChatMessage, folded: string): boolean {
  const texts = [text, fileName, voiceText, translatedText].filter(Boolean);
  return folded !== '' && foldText(texts.join(' ')).includes(folded);
}

import { chatService, type HistoryPage } from '../chat_service';
import { type ConversationTarget, conversationIdOf } from '../conversations/conversation';

export const FIRST_PAGE = 30;

let prefetched: { id: string; page: Promise<HistoryPage | undefined> } | undefined;

/** Requests a chat's newest messages at the tap, while its page is still being built. */
export function prefetchMessages(target: ConversationTarget) {
  const page = chatService.loadHistoryPage(target, { from: 'cloudOlder', count: FIRST_PAGE });
  prefetched = { id: conversationIdOf(target), page: page.catch(() => undefined) };
}

/** The prefetched page, once. */
export function takePrefetched(id: string): Promise<HistoryPage | undefined> | undefined {
  const page = prefetched?.id === id ? prefetched.page : undefined;
  prefetched = undefined;
  return page;
}

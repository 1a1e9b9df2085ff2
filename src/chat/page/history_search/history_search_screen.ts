import { makeAutoObservable } from 'mobx';
import { searchChatHistory } from '@/chat_service/history_search';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';

const SEARCH_AFTER = 280;

/** What was said in one chat, found by a word. */
export class HistorySearchScreen {
  words: string;
  /** How many messages the chat service found. */
  total = 0;
  list: PagedList<ChatMessage>;
  /** What the list was last asked for. */
  private asked: string;
  private cancelSearch = () => {};

  constructor(
    private readonly scope: ScreenScope,
    private readonly conversationId: string,
    keyword = '',
  ) {
    this.words = keyword;
    this.asked = this.keyword;
    this.list = this.emptyList();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    if (this.keyword) void this.list.refresh();
  }

  get keyword() {
    return this.words.trim();
  }

  /** What was found before stays until there is something new. */
  search(words: string, isComposing: boolean) {
    this.words = words;
    if (isComposing || this.keyword === this.asked) return;
    this.asked = this.keyword;
    this.cancelSearch();
    if (this.keyword) this.cancelSearch = this.scope.timer(SEARCH_AFTER, () => this.list.refresh());
    else this.list = this.emptyList();
  }

  private emptyList(): PagedList<ChatMessage> {
    return new PagedList(
      this.scope,
      pagesByCursor(async (cursor) => {
        const { hits, total, nextCursor } = await searchChatHistory(
          this.conversationId,
          this.keyword,
          cursor,
        );
        this.setTotal(total);
        return { rows: hits, nextCursor };
      }),
      ({ id }) => id,
    );
  }

  private setTotal(total: number) {
    this.total = total;
  }
}

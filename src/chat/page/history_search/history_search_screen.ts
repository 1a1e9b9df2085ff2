import { makeAutoObservable } from 'mobx';
import { searchChatHistory } from '@/chat_service/history_search';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';

const SEARCH_AFTER = 280;

/** Searches the history of one chat. */
export class HistorySearchScreen {
  words: string;
  /** The keyword of the current results. It does not change while an input method is composing. */
  keyword: string;
  /** The total number of hits. */
  total = 0;
  readonly list: PagedList<ChatMessage>;
  private cancelSearch = () => {};

  constructor(
    private readonly scope: ScreenScope,
    private readonly conversationId: string,
    keyword = '',
  ) {
    this.words = keyword;
    this.keyword = keyword.trim();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.list = new PagedList(scope, pagesByCursor(this.findPage), ({ id }) => id);
  }

  load() {
    if (this.keyword) void this.list.refresh();
  }

  search(words: string, isComposing: boolean) {
    this.words = words;
    if (isComposing || words.trim() === this.keyword) return;
    this.keyword = words.trim();
    this.cancelSearch();
    this.list.restart();
    if (this.keyword) this.cancelSearch = this.scope.timer(SEARCH_AFTER, this.list.refresh);
  }

  private async findPage(cursor: string | undefined) {
    const { conversationId, keyword } = this;
    const { hits, total, nextCursor } = await searchChatHistory(conversationId, keyword, cursor);
    if (keyword === this.keyword) this.setTotal(total);
    return { rows: hits, nextCursor };
  }

  private setTotal(total: number) {
    this.total = total;
  }
}

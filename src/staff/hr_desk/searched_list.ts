import { makeAutoObservable } from 'mobx';
import type { PagedRows } from '@/core/network';
import { PagerList } from '@/staff/components/pager_list';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** A list that can be searched for one person. */
export class SearchedList<Row> {
  /** The text in the field. It applies after submitting. */
  typedId = '';
  searchedId = '';
  readonly list: PagerList<Row>;

  constructor(
    scope: ScreenScope,
    loadPage: (pageNum: number, publicUserId: string) => Promise<PagedRows<Row>>,
    pageSize: number,
  ) {
    this.list = new PagerList(scope, (pageNum) => loadPage(pageNum, this.searchedId), pageSize);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Clearing the field ends the search. */
  type(text: string) {
    this.typedId = text;
    if (!text && this.searchedId) void this.search();
  }

  /** The caller reloads the list. */
  clearSearch() {
    this.typedId = this.searchedId = '';
  }

  search() {
    this.searchedId = this.typedId.trim();
    return this.list.startAnew();
  }
}

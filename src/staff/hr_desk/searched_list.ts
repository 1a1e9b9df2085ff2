import { makeAutoObservable } from 'mobx';
import type { PagedRows } from '@/core/network';
import { PagerList } from '@/staff/components/pager_list';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** A list of the desk in which one person can be looked for. */
export class SearchedList<Row> {
  /** What stands in the field; it counts once it is sent off. */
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

  /** An empty field narrows nothing. */
  type(text: string) {
    this.typedId = text;
    if (!text && this.searchedId) void this.search();
  }

  /** The caller loads the list anew. */
  clearSearch() {
    this.typedId = this.searchedId = '';
  }

  search() {
    this.searchedId = this.typedId.trim();
    return this.list.startAnew();
  }
}

import { makeAutoObservable } from 'mobx';
import type { PagedRows } from '@/core/network';
import type { RecordChanges } from '@/core/values/record_changes';
import { errorMessageOf, showErrorToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** A list that shows one page at a time, as work lists do: its rows come and go while somebody reads. */
export class PagerList<Row> {
  rows: readonly Row[] = [];
  /** The number of rows on all pages together. */
  total = 0;
  /** The page that was asked for last. Until its answer comes the one before it is in sight. */
  page = 1;
  /** Why there is nothing to show. With rows in sight a failure is a toast. */
  failure: string | undefined;
  shownPage = 1;
  /** The first answer has come, whatever it held. */
  private isLoaded = false;
  /** Answers of older loads are dropped. */
  private newest = 0;

  constructor(
    private readonly scope: ScreenScope,
    private readonly loadPage: (pageNum: number) => Promise<PagedRows<Row>>,
    private readonly pageSize: number,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Nobody knows yet whether there is anything. */
  get isLoading() {
    return !this.isLoaded && !this.failure;
  }

  get pageCount() {
    return this.pagesFor(this.total);
  }

  private pagesFor(total: number) {
    return Math.max(1, Math.ceil(total / this.pageSize));
  }

  /** Brings the page in sight up to date. */
  refresh() {
    return this.open(this.page);
  }

  /** The same when nobody has asked for it, so nobody is told when it fails. */
  catchUp() {
    return this.load(this.page, false);
  }

  /** Shows at once what is new in a row; what that means for the list the backend knows. */
  follow(changes: RecordChanges<Row & object>, idOf: (row: Row) => string) {
    this.scope.own(
      changes.listen(({ id, news }) => {
        if (news) this.rows = this.rows.map((row) => (idOf(row) === id ? { ...row, ...news } : row));
        void this.catchUp();
      }),
    );
  }

  /** For another filter: what was shown does not belong to it. */
  startAnew() {
    this.isLoaded = false;
    this.rows = [];
    this.total = 0;
    this.shownPage = 1;
    return this.open(1);
  }

  /** The rows in sight stay until those of the other page are there. */
  open(page: number) {
    return this.load(page, true);
  }

  private async load(page: number, isAskedFor: boolean): Promise<void> {
    const run = ++this.newest;
    const isWanted = () => run === this.newest && this.scope.isShown;
    this.page = page;
    const { secondTries } = this.scope;
    if (isAskedFor) {
      this.failure = undefined;
      secondTries.forget(this);
    }
    try {
      const answer = await this.scope.sinceChanges(() => this.fetch(page), isWanted);
      if (!isWanted()) return;
      secondTries.forget(this);
      this.isLoaded = true;
      this.failure = undefined;
      this.rows = answer.rows;
      this.total = answer.total;
      this.page = answer.page;
      this.shownPage = answer.page;
    } catch (error) {
      if (!isWanted()) return;
      this.page = this.shownPage;
      secondTries.note(this, this.catchUp);
      if (!this.isLoaded) this.failure = errorMessageOf(error);
      else if (isAskedFor) showErrorToast(error);
    }
  }

  /** When the last row of the last page has gone, the page before it is the last one. */
  private async fetch(page: number): Promise<PagedRows<Row> & { page: number }> {
    const answer = await this.loadPage(page);
    const last = this.pagesFor(answer.total);
    return answer.rows.length || page <= last
      ? { ...answer, page }
      : { ...(await this.loadPage(last)), page: last };
  }
}

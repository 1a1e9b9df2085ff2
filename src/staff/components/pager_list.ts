import { makeAutoObservable } from 'mobx';
import type { PagedRows } from '@/core/network';
import type { RecordChanges } from '@/core/values/record_changes';
import { loadUnchanged } from '@/core/values/tasks';
import { errorMessageOf, showErrorToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** A list that shows one page at a time, for work lists whose rows change often. */
export class PagerList<Row> {
  rows: readonly Row[] = [];
  /** The number of rows on all pages together. */
  total = 0;
  /** The requested page. The previous one stays visible until it has loaded. */
  page = 1;
  /** Set only while there are no rows. Otherwise a failure becomes a toast. */
  failure: string | undefined;
  shownPage = 1;
  private isLoaded = false;
  /** The number of the newest load. Older answers are dropped. */
  private newest = 0;

  constructor(
    private readonly scope: ScreenScope,
    private readonly loadPage: (pageNum: number) => Promise<PagedRows<Row>>,
    private readonly pageSize: number,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isLoading() {
    return !this.isLoaded && !this.failure;
  }

  get pageCount() {
    return this.pagesFor(this.total);
  }

  private pagesFor(total: number) {
    return Math.max(1, Math.ceil(total / this.pageSize));
  }

  /** Reloads the current page. */
  refresh() {
    return this.open(this.page);
  }

  /** Like `refresh`, in the background: failures are silent. */
  catchUp() {
    return this.load(this.page, false);
  }

  /** Updates a changed row at once, then reloads the page. */
  follow(changes: RecordChanges<Row & object>, idOf: (row: Row) => string) {
    this.scope.onClose(
      changes.listen(({ id, news }) => {
        if (news) this.rows = this.rows.map((row) => (idOf(row) === id ? { ...row, ...news } : row));
        void this.catchUp();
      }),
    );
  }

  /** Clears the rows and loads the first page, after a change of filter. */
  startAnew() {
    this.isLoaded = false;
    this.rows = [];
    this.total = 0;
    this.shownPage = 1;
    return this.open(1);
  }

  /** Opens a page. The current rows stay until it has loaded. */
  open(page: number) {
    return this.load(page, true);
  }

  private async load(page: number, isAskedFor: boolean): Promise<void> {
    const run = ++this.newest;
    const isWanted = () => run === this.newest && this.scope.isOpen;
    this.page = page;
    const { retries } = this.scope;
    if (isAskedFor) {
      this.failure = undefined;
      retries.cancel(this);
    }
    try {
      const answer = await loadUnchanged(
        () => this.fetch(page),
        () => this.scope.changes,
        isWanted,
      );
      if (!isWanted()) return;
      retries.cancel(this);
      this.isLoaded = true;
      this.failure = undefined;
      this.rows = answer.rows;
      this.total = answer.total;
      this.page = answer.page;
      this.shownPage = answer.page;
    } catch (error) {
      if (!isWanted()) return;
      this.page = this.shownPage;
      retries.schedule(this, this.catchUp);
      if (!this.isLoaded) this.failure = errorMessageOf(error);
      else if (isAskedFor) showErrorToast(error);
    }
  }

  /** Loads the previous page if the requested one no longer exists. */
  private async fetch(page: number): Promise<PagedRows<Row> & { page: number }> {
    const answer = await this.loadPage(page);
    const last = this.pagesFor(answer.total);
    return answer.rows.length || page <= last
      ? { ...answer, page }
      : { ...(await this.loadPage(last)), page: last };
  }
}

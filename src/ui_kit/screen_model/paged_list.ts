import { makeAutoObservable, when } from 'mobx';
import type { PagedRows } from '@/core/network';
import type { RecordChanges } from '@/core/values/record_changes';
import { errorMessageOf } from '../overlays/toasts';
import type { ScreenScope } from './screen_scope';

/** For backends that name the next page instead of counting them. */
export function pagesByCursor<Row>(
  load: (cursor: string | undefined) => Promise<{ rows: Row[]; nextCursor?: string }>,
): (pageNum: number) => Promise<PagedRows<Row>> {
  let next: { cursor?: string } = {};
  return async (pageNum) => {
    if (pageNum === 1) next = {};
    // A late answer from before a refresh must not lead the new rows on.
    const own = next;
    const { rows, nextCursor } = await load(own.cursor);
    own.cursor = nextCursor;
    return { rows, total: nextCursor ? Number.POSITIVE_INFINITY : 0 };
  };
}

/** The rows of a list that comes in pages, from the first page on. */
export class PagedList<Row> {
  rows: readonly Row[] = [];
  total = 0;
  hasMore = true;
  isRefreshing = false;
  isLoadingMore = false;
  /** How the last refresh failed. The rows from before stay. */
  failure: string | undefined;
  /** How the last try for the next page failed. */
  moreFailure: string | undefined;
  /** The first answer has come, whatever it held. */
  isLoaded = false;
  private lastPage = 0;
  /** Every refresh starts a new one; answers of older ones are dropped. */
  private generation = 0;

  constructor(
    private readonly scope: ScreenScope,
    private readonly loadPage: (pageNum: number) => Promise<PagedRows<Row>>,
    private readonly idOf: (row: Row) => string,
  ) {
    makeAutoObservable<PagedList<Row>, 'scope' | 'loadPage' | 'idOf'>(
      this,
      { scope: false, loadPage: false, idOf: false },
      { autoBind: true, deep: false },
    );
  }

  /** Starts again from the first page. The rows shown stay until the new ones are there. */
  async refresh(): Promise<void> {
    const generation = ++this.generation;
    this.isRefreshing = true;
    this.isLoadingMore = false;
    this.failure = undefined;
    this.moreFailure = undefined;
    const failure = await this.load(1, generation);
    if (generation !== this.generation) return;
    this.failure = failure;
    this.isRefreshing = false;
  }

  /** Asked for while a refresh runs, the next page comes after it. */
  async loadMore(): Promise<void> {
    if (!this.hasMore || this.isLoadingMore || !this.isLoaded) return;
    const { generation } = this;
    this.isLoadingMore = true;
    this.moreFailure = undefined;
    if (this.isRefreshing) await when(() => !this.isRefreshing);
    if (generation !== this.generation) return;
    const isWanted = this.hasMore && !this.failure;
    const failure = isWanted ? await this.load(this.lastPage + 1, generation) : undefined;
    if (generation !== this.generation) return;
    this.moreFailure = failure;
    this.isLoadingMore = false;
  }

  /** Shows other rows at once, as after a change of the filter or with rows from the cache. */
  show(rows: readonly Row[]) {
    this.rows = rows;
  }

  /** Starts over for another filter: with a first page that the device has kept, or with nothing. */
  restart(kept?: PagedRows<Row>) {
    this.generation++;
    this.isRefreshing = this.isLoadingMore = this.isLoaded = false;
    this.failure = this.moreFailure = undefined;
    this.rows = [];
    if (kept) this.apply(kept, 1);
  }

  /** Keeps the rows as they are told to be. When only the backend knows what is new, it is asked. */
  follow(changes: RecordChanges<Row & object>) {
    this.scope.own(
      changes.listen(({ id, news, isGone }) => {
        const isIt = (row: Row) => this.idOf(row) === id;
        if (isGone) {
          this.total -= this.rows.filter(isIt).length;
          this.rows = this.rows.filter((row) => !isIt(row));
        } else if (id && news) this.rows = this.rows.map((row) => (isIt(row) ? { ...row, ...news } : row));
        else if (this.isLoaded || this.isRefreshing) void this.refresh();
      }),
    );
  }

  /** Gives the text of a failure. */
  private async load(pageNum: number, generation: number): Promise<string | undefined> {
    try {
      const page = await this.loadPage(pageNum);
      if (generation === this.generation && this.scope.isShown) this.apply(page, pageNum);
      return undefined;
    } catch (error) {
      return errorMessageOf(error);
    }
  }

  private apply({ rows, total }: PagedRows<Row>, pageNum: number) {
    const before = pageNum === 1 ? [] : this.rows;
    const known = new Set(before.map(this.idOf));
    const fresh = rows.filter((row) => !known.has(this.idOf(row)) && known.add(this.idOf(row)));
    this.rows = [...before, ...fresh];
    this.total = total;
    this.lastPage = pageNum;
    this.hasMore = rows.length > 0 && this.rows.length < total;
    this.isLoaded = true;
  }
}

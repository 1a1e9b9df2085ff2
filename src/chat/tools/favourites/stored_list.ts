import { type PagedRows, pageCopy } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import type { JsonObject } from '@/core/values/readers';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';

interface StoredListOptions<Row> {
  /** The cache key. */
  key: string;
  fetchPage: (pageNum: number, pageSize: number) => Promise<PagedRows<JsonObject>>;
  pageSize: number;
  read: (json: JsonObject) => Row;
  idOf: (row: Row) => string;
}

const session = new SessionScope();

/**
 * A list that starts with the cached first page, without the favourites removed since. The cache holds the
 * raw JSON.
 */
export function storedList<Row>(
  scope: ScreenScope,
  { key, fetchPage, pageSize, read, idOf }: StoredListOptions<Row>,
): PagedList<Row> {
  const copy = pageCopy(key);
  const jsonById = new Map<string, JsonObject>();
  const readPage = ({ rows, total }: PagedRows<JsonObject>): PagedRows<Row> => {
    const parsed = rows.map(read);
    parsed.forEach((row, index) => {
      jsonById.set(idOf(row), rows[index]!);
    });
    return { rows: parsed, total };
  };

  const list = new PagedList<Row>(
    scope,
    async (pageNum) => readPage(await session.within(fetchPage(pageNum, pageSize))),
    idOf,
  );
  const kept = copy.read();
  if (kept) list.restart(readPage(kept));
  scope.listen(
    () => list.rows,
    (rows) => {
      const first = rows.slice(0, pageSize).map((row) => jsonById.get(idOf(row))!);
      copy.keep({ rows: first, total: list.total });
    },
  );
  return list;
}

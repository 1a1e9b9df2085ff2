import { refetchableCopy } from '../storage/device_copy';
import { readObjects } from '../values/list_readers';
import { type JsonObject, objectOf, readInt } from '../values/readers';
import type { PagedRows } from './envelope';

/** The first page of a list as the backend sent it. */
interface KeptPage extends PagedRows<JsonObject> {
  savedAt: number;
}

function readKeptPage(stored: unknown): KeptPage | undefined {
  const { rows, total, savedAt } = objectOf(stored);
  const kept = readObjects(rows, (row) => row);
  const time = readInt(savedAt, undefined);
  if (!kept.length || time === undefined) return undefined;
  return { rows: kept, total: readInt(total, kept.length), savedAt: time };
}

/** Caches the first page of a list for the active account, to show on the next visit while it reloads. */
export function pageCopy(key: string) {
  const copy = refetchableCopy(key, readKeptPage);
  return {
    read: copy.read,
    keep: ({ rows, total }: PagedRows<JsonObject>) => copy.keep({ rows, total, savedAt: Date.now() }),
    /** Updates rows without renewing the page's age. */
    change(change: (rows: readonly JsonObject[]) => JsonObject[]) {
      const kept = copy.read();
      if (kept) copy.keep({ ...kept, rows: change(kept.rows) });
    },
  };
}

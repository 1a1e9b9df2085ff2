import type { PagedRows } from '@/core/network';
import { accountCacheOf, activeAccountId } from '@/core/storage/cache_store';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, type JsonObject, readInt, textOf } from '@/core/values/readers';
import { providerChanges } from '../provider_changes';
import { type PublicProviderDetail, readPublicProviderDetail } from './public_provider';

/*
 * The first page of the providers list as it was when nothing narrowed it: the next start shows it until
 * the backend has answered.
 */

const KEY = 'public_provider_page_v1';

export function savePageSnapshot(accountId: string, { rows, total }: PagedRows<JsonObject>): void {
  if (rows.length) accountCacheOf(accountId).keep(KEY, { rows, total, savedAt: Date.now() });
}

export function readPageSnapshot(): (PagedRows<PublicProviderDetail> & { savedAt: number }) | undefined {
  const accountId = activeAccountId();
  const snapshot = accountId && accountCacheOf(accountId).read(KEY);
  if (!isJsonObject(snapshot)) return undefined;
  const savedAt = readInt(snapshot.savedAt, undefined);
  const rows = readObjects(snapshot.rows, readOrSkip).filter((provider) => provider !== undefined);
  if (savedAt === undefined || !rows.length) return undefined;
  return { rows, total: readInt(snapshot.total, rows.length), savedAt };
}

export const findInPageSnapshot = (publicUserId: string): PublicProviderDetail | undefined =>
  readPageSnapshot()?.rows.find((provider) => provider.publicUserId === publicUserId);

/** A favourite kept since then must not look forgotten at the next start. */
providerChanges.listen(({ id, news }) => {
  const accountId = activeAccountId();
  const snapshot = accountId && accountCacheOf(accountId).read(KEY);
  if (news?.favorited === undefined || !isJsonObject(snapshot)) return;
  const rows = readObjects(snapshot.rows, (row) =>
    textOf(row.publicUserId) === id ? { ...row, favorited: news.favorited } : row,
  );
  accountCacheOf(accountId!).keep(KEY, { ...snapshot, rows });
});

function readOrSkip(json: JsonObject): PublicProviderDetail | undefined {
  try {
    return readPublicProviderDetail(json);
  } catch {
    return undefined;
  }
}

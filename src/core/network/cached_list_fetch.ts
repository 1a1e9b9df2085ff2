import { accountCacheOf, activeAccountId } from '../storage/cache_store';
import { callApi } from './call_api';

/** Fetches a list, or returns the active account's cached copy if it is at most `maxAge` milliseconds old. */
export async function cachedListFetch<Row>(
  path: string,
  description: string,
  options: { cacheKey: string; maxAge: number; forceRefresh?: boolean; read: (data: unknown) => Row[] },
): Promise<Row[]> {
  const { cacheKey, maxAge, forceRefresh, read } = options;
  const accountId = activeAccountId();
  const cache = accountId ? accountCacheOf(accountId) : undefined;
  const cached = forceRefresh ? undefined : cache?.read(cacheKey);
  if (Array.isArray(cached)) return read(cached);

  const { raw, rows } = await callApi('GET', path, description, {
    read: (data) => ({ raw: data, rows: read(data) }),
  });
  cache?.keep(cacheKey, raw, maxAge, true);
  return rows;
}

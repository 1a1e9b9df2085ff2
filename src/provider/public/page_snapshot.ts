import { type PagedRows, pageCopy } from '@/core/network';
import { type JsonObject, textOf } from '@/core/values/readers';
import { providerChanges } from '../provider_changes';
import { type PublicProviderDetail, readPublicProviderDetail } from './public_provider';

/**
 * The cached first page of the unfiltered providers list. The next start shows it until the backend has answered.
 */
export const providerPageCopy = () => pageCopy('public_provider_page_v1');

export function readPageSnapshot(): (PagedRows<PublicProviderDetail> & { savedAt: number }) | undefined {
  const kept = providerPageCopy().read();
  const rows = kept?.rows.flatMap((row) => readOrSkip(row) ?? []);
  return kept && rows?.length ? { ...kept, rows } : undefined;
}

export const findInPageSnapshot = (publicUserId: string): PublicProviderDetail | undefined =>
  readPageSnapshot()?.rows.find((provider) => provider.publicUserId === publicUserId);

/** Keeps the favourite marks in the cache up to date. */
providerChanges.listen(({ id, news: { favorited } = {} }) => {
  if (favorited === undefined) return;
  providerPageCopy().change((rows) =>
    rows.map((row) => (textOf(row.publicUserId) === id ? { ...row, favorited } : row)),
  );
});

function readOrSkip(json: JsonObject): PublicProviderDetail | undefined {
  try {
    return readPublicProviderDetail(json);
  } catch {
    return undefined;
  }
}

import type { PagedList } from './paged_list';
import type { ScreenScope } from './screen_scope';

/** Loads all pages of a list while the user searches in it. */
export function loadWhileSearching<Row>(scope: ScreenScope, list: PagedList<Row>, words: () => string) {
  const isNeeded = () => {
    const { isLoaded, hasMore, isLoadingMore, moreFailure } = list;
    return !!words().trim() && isLoaded && hasMore && !isLoadingMore && !moreFailure;
  };
  scope.listen(isNeeded, (isNow) => isNow && void list.loadMore());
}

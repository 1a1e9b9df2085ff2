import type { PagedList } from './paged_list';
import type { ScreenScope } from './screen_scope';

/** Whoever looks for somebody means all rows of a list, not only those that he has scrolled to. */
export function loadWhileSearching<Row>(scope: ScreenScope, list: PagedList<Row>, words: () => string) {
  const isNeeded = () => {
    const { isLoaded, hasMore, isLoadingMore, moreFailure } = list;
    return !!words().trim() && isLoaded && hasMore && !isLoadingMore && !moreFailure;
  };
  scope.listen(isNeeded, (isNow) => isNow && void list.loadMore());
}

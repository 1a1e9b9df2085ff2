import { Broadcast } from '@/core/values/broadcast';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';
import type { FollowListKind } from './relation_api';
import { loadFollowPage } from './relation_lists';
import { userChanges } from './social_relations';
import type { UserProfile } from './user_profile';

/** A user has been added to one of the lists or removed. */
export const followListChanges = new Broadcast<FollowListKind>();

const DEBOUNCE_MS = 350;

/**
 * The signed-in user's followers, the people they follow, or mutual followers. `total` is unknown until the
 * last page.
 */
export function followList(scope: ScreenScope, kind: FollowListKind): PagedList<UserProfile> {
  const list = new PagedList(
    scope,
    pagesByCursor((cursor) => loadFollowPage(kind, cursor)),
    ({ imUserId }) => imUserId,
  );
  list.follow(userChanges);

  let stopWaiting = () => {};
  scope.onClose(
    followListChanges.listen((changed) => {
      if (changed !== kind || !list.isLoaded) return;
      stopWaiting();
      stopWaiting = scope.timer(DEBOUNCE_MS, list.catchUp);
    }),
  );
  return list;
}

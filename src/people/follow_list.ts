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
  let isFurtherDown = false;
  const loadPage = (cursor: string | undefined) => {
    isFurtherDown = !!cursor;
    return loadFollowPage(kind, cursor);
  };
  const list = new PagedList<UserProfile>(scope, pagesByCursor(loadPage), ({ imUserId }) => imUserId);
  list.follow(userChanges);

  let stopWaiting = () => {};
  scope.onClose(
    followListChanges.listen((changed) => {
      if (changed !== kind || !list.isLoaded) return;
      stopWaiting();
      // A refresh would remove the later pages that the user is looking at.
      stopWaiting = scope.timer(DEBOUNCE_MS, () => isFurtherDown || void list.refresh());
    }),
  );
  return list;
}

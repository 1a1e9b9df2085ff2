import { Broadcast } from '@/core/values/broadcast';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';
import type { FollowListKind } from './relation_api';
import { loadFollowPage } from './relation_lists';
import { userChanges } from './social_relations';
import type { UserProfile } from './user_profile';

/** Somebody came into one of the lists or left it. */
export const followListChanges = new Broadcast<FollowListKind>();

const SETTLING_MS = 350;

/**
 * The people whom the signed-in user follows, who follow him, or both, for a page that shows them. How many there
 * are is known only at the end, so `total` says nothing here.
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
  scope.own(
    followListChanges.listen((changed) => {
      if (changed !== kind || !list.isLoaded) return;
      stopWaiting();
      // It would take away the people whom the user is looking at.
      stopWaiting = scope.timer(SETTLING_MS, () => isFurtherDown || void list.refresh());
    }),
  );
  return list;
}

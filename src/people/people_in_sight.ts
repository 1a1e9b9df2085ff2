import { compareStructural, observable, reaction } from 'mobx';
import { newRequestId } from '@/core/values/keys';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { setStatusInterest } from './presence';
import { serviceTags } from './service_tags';
import { registerVisibleUsers } from './shown_profiles';
import { socialRelations } from './social_relations';

/** Rows that scroll past faster than this are ignored. */
const DEBOUNCE_MS = 250;

/** Keeps the names, avatars, services and online status of the visible rows up to date. */
export class PeopleInSight {
  private readonly ids = observable.set<string>();
  private readonly page = newRequestId();

  constructor(
    scope: ScreenScope,
    /** The priority over other pages when there are too many people. The open chat has 100. */
    private readonly priority: number,
  ) {
    scope.onClose(
      reaction(() => [...this.ids], this.follow, { delay: DEBOUNCE_MS, equals: compareStructural }),
    );
    scope.onClose(() => this.follow([]));
  }

  /** Called when a row mounts. Returns a function to call when it unmounts. */
  show(imUserId: string): () => void {
    this.ids.add(imUserId);
    return () => void this.ids.delete(imUserId);
  }

  private follow = (imUserIds: string[]) => followPeople(this.page, imUserIds, this.priority);
}

/** For pages that always show the same people. An empty list unsubscribes. */
export function followPeople(page: string, imUserIds: readonly string[], priority: number) {
  registerVisibleUsers(page, imUserIds, priority);
  setStatusInterest(page, imUserIds);
  void serviceTags.request(imUserIds);
  void socialRelations.resolveRelations(imUserIds).catch(() => undefined);
}

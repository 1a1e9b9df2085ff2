import { compareStructural, observable, reaction } from 'mobx';
import { newRequestId } from '@/core/values/keys';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { setStatusInterest } from './presence';
import { serviceTags } from './service_tags';
import { registerVisibleUsers } from './shown_profiles';
import { socialRelations } from './social_relations';

/** Rows that only fly past need no news. */
const SETTLING_MS = 250;

/** Keeps what the rows in sight tell of people right: names, pictures, services, and who is online. */
export class PeopleInSight {
  private readonly ids = observable.set<string>();
  private readonly page = newRequestId();

  constructor(
    scope: ScreenScope,
    /** Against other pages that show people; the open chat has 100. */
    private readonly priority: number,
  ) {
    scope.own(reaction(() => [...this.ids], this.follow, { delay: SETTLING_MS, equals: compareStructural }));
    scope.own(() => this.follow([]));
  }

  /** For a row as long as it is built. Gives its end. */
  show(imUserId: string): () => void {
    this.ids.add(imUserId);
    return () => void this.ids.delete(imUserId);
  }

  private follow = (imUserIds: string[]) => followPeople(this.page, imUserIds, this.priority);
}

/** For a page that shows always the same people. An empty list ends it. */
export function followPeople(page: string, imUserIds: readonly string[], priority: number) {
  registerVisibleUsers(page, imUserIds, priority);
  setStatusInterest(page, imUserIds);
  void serviceTags.request(imUserIds);
  void socialRelations.resolveRelations(imUserIds).catch(() => undefined);
}

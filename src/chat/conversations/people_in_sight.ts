import { compareStructural, observable, reaction } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { setStatusInterest } from '../service/social/presence';
import { serviceTags } from '../service/social/service_tags';
import { registerVisibleUsers } from '../service/social/shown_profiles';
import { socialRelations } from '../service/social/social_relations';

const PAGE = 'conversations';
const PRIORITY = 90;
/** Rows that only fly past need no news. */
const SETTLING_MS = 250;

/** Keeps what the rows in sight tell of people right: names, pictures, services, and who is online. */
export class PeopleInSight {
  private readonly ids = observable.set<string>();

  constructor(scope: ScreenScope) {
    scope.own(reaction(() => [...this.ids], this.follow, { delay: SETTLING_MS, equals: compareStructural }));
    scope.own(() => this.follow([]));
  }

  /** For a row as long as it is built. Gives its end. */
  show(imUserId: string): () => void {
    this.ids.add(imUserId);
    return () => void this.ids.delete(imUserId);
  }

  private follow = (imUserIds: string[]) => {
    registerVisibleUsers(PAGE, imUserIds, PRIORITY);
    setStatusInterest(PAGE, imUserIds);
    void serviceTags.request(imUserIds);
    void socialRelations.resolveRelations(imUserIds).catch(() => undefined);
  };
}

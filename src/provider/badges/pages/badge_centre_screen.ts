import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { badgeCatalogue } from '../badge_catalogue';
import type { Badge } from '../badge_records';

export class BadgeCentreScreen {
  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get badges() {
    return badgeCatalogue.badges;
  }

  get failure() {
    return this.scope.failure('badges');
  }

  load() {
    return this.scope.latest('badges', badgeCatalogue.load);
  }

  /** For a pull, which says when it failed. */
  async refresh() {
    await this.load();
    // Without badges the page says it itself.
    if (this.badges) this.scope.tellFailure('badges');
  }

  open(badge: Badge) {
    return push(pages.badgeDetail, { badge });
  }
}

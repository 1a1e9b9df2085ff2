import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { Badge } from '../badge_records';
import { badgeService } from '../badge_service';

export class BadgeCentreScreen {
  /** In the order to show them; none until they have come once. */
  badges: readonly Badge[] | undefined;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get failure() {
    return this.scope.failure('badges');
  }

  async load() {
    await this.scope.latest('badges', badgeService.loadCatalogue, (badges) => {
      this.badges = badges;
    });
    // Without badges the page says it itself.
    if (this.badges) this.scope.tellFailure('badges');
  }

  async open(badge: Badge) {
    await push(pages.badgeDetail, { badge });
    if (this.scope.isShown) await this.load();
  }
}

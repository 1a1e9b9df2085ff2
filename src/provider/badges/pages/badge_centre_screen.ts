import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { followNews } from '@/chat_service/notice_service';
import { push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { badgeCatalogue } from '../badge_catalogue';
import type { Badge } from '../badge_records';

export class BadgeCentreScreen {
  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    followNews(scope, this.load);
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

  /** For a pull: a failure becomes a toast. */
  async refresh() {
    await this.load();
    // With no badges loaded, the page shows the error in place of the list.
    if (this.badges) this.scope.toastFailure('badges');
  }

  open(badge: Badge) {
    return push(pages.badgeDetail, { badge });
  }
}

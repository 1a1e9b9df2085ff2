import { makeAutoObservable } from 'mobx';
import { CommunityGroupsScreen } from '@/groups/join/community_groups_screen';
import { ProviderRanking } from '@/provider/public/rank/provider_ranking';
import { showSuccessToast, showToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { youthMode } from '@/youth_mode/youth_mode';

const MAX_GROUPS = 10;
const MAX_RANKED = 5;

export class GroupsTabScreen {
  readonly community: CommunityGroupsScreen;
  readonly ranking: ProviderRanking;

  constructor(readonly scope: ScreenScope) {
    this.community = new CommunityGroupsScreen(scope, '', MAX_GROUPS);
    this.ranking = new ProviderRanking(scope, MAX_RANKED);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Youth mode hides public groups. */
  get hasGroups() {
    return !youthMode.status.enabled;
  }

  load() {
    void this.ranking.load();
    void this.loadGroups();
    this.scope.listen(() => this.hasGroups, this.loadGroups);
  }

  refresh() {
    return this.scope.act('refresh', async () => {
      await this.scope.whileHere(Promise.all([this.loadGroups(), this.ranking.reload()]));
      const failure = this.community.groups.failure ?? this.scope.failure('ranking');
      if (failure) showToast(failure, 'error');
      else showSuccessToast('刷新成功');
    });
  }

  async loadGroups() {
    if (this.hasGroups) await this.community.load();
  }
}

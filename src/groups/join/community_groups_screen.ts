import { makeAutoObservable } from 'mobx';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';
import { fetchCommunityGroupGames, fetchCommunityGroups } from '../group_service/group_api';
import type { CommunityGroup, CommunityGroupGame } from '../group_service/group_records';

/** The public groups, of one game or of all. */
export class CommunityGroupsScreen {
  games: readonly CommunityGroupGame[] = [];
  readonly groups: PagedList<CommunityGroup>;

  constructor(
    private readonly scope: ScreenScope,
    /** "" for all games. */
    public gameId: string,
    pageSize = 20,
  ) {
    this.groups = new PagedList(
      scope,
      (pageNum) => fetchCommunityGroups(this.gameId, pageNum, pageSize),
      ({ imGroupId }) => imGroupId,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** If the games fail to load, only the filter is missing. */
  async load() {
    void this.scope.latest('games', fetchCommunityGroupGames, this.takeGames);
    await this.groups.refresh();
  }

  choose(gameId: string) {
    if (gameId === this.gameId) return;
    this.gameId = gameId;
    this.groups.restart();
    void this.groups.refresh();
  }

  /** Resets the filter if its game has no more groups, as its chip is gone too. */
  private takeGames(games: readonly CommunityGroupGame[]) {
    this.games = games;
    if (!games.some(({ gameId }) => gameId === this.gameId)) this.choose('');
  }
}

import { makeAutoObservable } from 'mobx';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';
import { fetchCommunityGroupGames, fetchCommunityGroups } from '../group_service/group_api';
import type { CommunityGroup, CommunityGroupGame } from '../group_service/group_records';

/** The public groups, of one game or of all. */
export class CommunityGroupsScreen {
  games: readonly CommunityGroupGame[] = [];
  readonly groups: PagedList<CommunityGroup>;
  /** Whose groups came last. */
  private listedGameId: string;

  constructor(
    private readonly scope: ScreenScope,
    /** "" for all games. */
    public gameId: string,
    pageSize = 20,
  ) {
    this.listedGameId = gameId;
    this.groups = new PagedList(
      scope,
      async (pageNum) => {
        const { gameId } = this;
        const page = await fetchCommunityGroups(gameId, pageNum, pageSize);
        this.listedGameId = gameId;
        return page;
      },
      ({ imGroupId }) => imGroupId,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Without the games there is just no filter. */
  async load() {
    void this.scope.latest('games', fetchCommunityGroupGames, this.takeGames);
    await this.groups.refresh();
  }

  /** Those of another game stay, so that nothing jumps, until the chosen one has answered. */
  get isChanging() {
    return this.gameId !== this.listedGameId;
  }

  get rows(): readonly CommunityGroup[] {
    return this.isChanging && this.groups.failure ? [] : this.groups.rows;
  }

  choose(gameId: string) {
    if (gameId === this.gameId) return;
    this.gameId = gameId;
    void this.groups.refresh();
  }

  /** Whoever looks at a game whose last group has gone would find nothing, and no chip to leave it. */
  private takeGames(games: readonly CommunityGroupGame[]) {
    this.games = games;
    if (!games.some(({ gameId }) => gameId === this.gameId)) this.choose('');
  }
}

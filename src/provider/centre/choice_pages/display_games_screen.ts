import { makeAutoObservable } from 'mobx';
import { gameCatalogue } from '@/games/game_catalogue';
import { showInfoToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { setDisplayGames } from '../provider_centre_api';
import type { ProviderProfile, ServiceAuthorization } from '../provider_record';
import { authorizedGames, defaultDisplayGames, MAX_DISPLAY_GAMES } from '../provider_rules';

/** Which games the provider's card in the list shows. */
export class DisplayGamesScreen {
  /** In the order in which the card shows them. */
  selected: readonly string[];
  /** One authorization for each game. */
  readonly games: readonly ServiceAuthorization[];
  private readonly activeGameIds: ReadonlySet<string>;

  constructor(
    readonly scope: ScreenScope,
    profile: ProviderProfile,
    authorizations: readonly ServiceAuthorization[],
  ) {
    this.selected = defaultDisplayGames(profile, authorizations);
    this.games = authorizedGames(authorizations);
    const active = authorizations.filter(({ status }) => status === 'ACTIVE');
    this.activeGameIds = new Set(active.map(({ gameId }) => gameId));
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** The catalogue knows the games' newest names and pictures; without it those of the authorizations do. */
  load() {
    gameCatalogue.prepare();
  }

  /** False while the platform has not opened the game to him; the card leaves it out until then. */
  isActive(gameId: string) {
    return this.activeGameIds.has(gameId);
  }

  toggle(gameId: string) {
    if (this.selected.includes(gameId)) {
      this.selected = this.selected.filter((id) => id !== gameId);
    } else if (this.selected.length < MAX_DISPLAY_GAMES) {
      this.selected = [...this.selected, gameId];
    } else {
      showInfoToast(`最多同时展示 ${MAX_DISPLAY_GAMES} 个游戏`);
    }
  }

  /** Gives whether they were saved. */
  async save(): Promise<boolean> {
    if (!this.selected.length) {
      showWarningToast('请至少选择一个展示游戏');
      return false;
    }
    return this.scope.succeeds('save', () => setDisplayGames(this.selected), { done: '展示游戏已保存' });
  }
}

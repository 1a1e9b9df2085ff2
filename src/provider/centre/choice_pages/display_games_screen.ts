import { makeAutoObservable } from 'mobx';
import { gameCatalogue } from '@/games/game_catalogue';
import { showInfoToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { setDisplayGames } from '../provider_centre_api';
import type { ProviderProfile, ServiceAuthorization } from '../provider_record';
import { authorizedGames, defaultDisplayGames, MAX_DISPLAY_GAMES } from '../provider_rules';

/** Selects the games on the provider's card. */
export class DisplayGamesScreen {
  /** In display order. */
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

  /** The catalogue has the newest names and pictures. Without it, those of the authorizations are used. */
  load() {
    gameCatalogue.prepare();
  }

  /** False while the authorization is not active. The card omits the game until then. */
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

  /** Returns whether they were saved. */
  async save(): Promise<boolean> {
    if (!this.selected.length) {
      showWarningToast('请至少选择一个展示游戏');
      return false;
    }
    return this.scope.succeeds('save', () => setDisplayGames(this.selected), { done: '展示游戏已保存' });
  }
}

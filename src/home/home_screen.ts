import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { type GameCategory, gameCatalogue } from '@/games/game_catalogue';
import { preload } from '@/ui_kit/navigation';
import { showSuccessToast, showToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { youthMode } from '@/youth_mode/youth_mode';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';
import { builtInGames } from './game_pages';
import { type PlatformStats, platformStats } from './platform_stats';
import { ProvidersList } from './providers_list';

const noFigures: PlatformStats = {
  certifiedCount: '--',
  averageRating: '--',
  completedCount: '--',
  completionRate: '--',
};

const PRELOAD_DELAY_MS = 1000;

/** In milliseconds. The fade-out of the refresh indicator, before the list moves up. */
const FADE_MS = 200;

export class HomeScreen {
  readonly providers: ProvidersList;
  /** The refresh is complete and the list is about to move up. */
  isRefreshed = false;
  /** Figures from before a failed refresh. Hidden, because they would look like fresh ones. */
  private outdatedFigures: PlatformStats | undefined;

  constructor(readonly scope: ScreenScope) {
    this.providers = new ProvidersList(scope);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get games(): readonly GameCategory[] {
    return gameCatalogue.games ?? builtInGames;
  }

  get figures(): PlatformStats {
    const { current } = platformStats;
    return current && current !== this.outdatedFigures ? current : noFigures;
  }

  load() {
    gameCatalogue.prepare();
    void this.loadFigures();
    this.startProviders();
    this.scope.listen(() => youthMode.status.enabled, this.startProviders);
  }

  private startProviders() {
    if (youthMode.status.enabled) return;
    void this.providers.start();
    this.scope.timer(PRELOAD_DELAY_MS, () => void preload(pages.providerPage));
  }

  /** Retries the providers, and also the games and figures, which may have failed too. */
  retry() {
    gameCatalogue.prepare();
    void this.loadFigures();
    return this.providers.refresh();
  }

  /** Reloads everything on the page. Does nothing while a refresh is running. */
  refreshHome() {
    return this.scope.act('refresh', async () => {
      this.isRefreshed = false;
      const [isComplete] = await Promise.all([
        youthMode.status.enabled || this.providers.refresh(),
        gameCatalogue.getCatalogueGames({ force: true }).catch(() => undefined),
        this.refreshFigures(),
      ]);
      this.isRefreshed = true;
      await this.scope.whileHere(new Promise<void>((resolve) => this.scope.timer(FADE_MS, resolve)));
      if (isComplete) showSuccessToast('刷新成功');
      // The error view in the list may be out of sight.
      else showToast(this.providers.list.failure!, 'error');
    });
  }

  private loadFigures() {
    return this.scope.latest('figures', platformStats.refresh);
  }

  private async refreshFigures() {
    if (!(await this.loadFigures())) this.outdatedFigures = platformStats.current;
  }

  /** Filters by a game, if there is one. Returns false if youth mode hides the providers. */
  browseProviders(gameId?: string): boolean {
    if (youthModeGate('浏览大神')) return false;
    if (gameId && gameId !== this.providers.filter.gameId) void this.providers.narrow({ gameId });
    return true;
  }
}

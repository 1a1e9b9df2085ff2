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

/** By then the first providers stand, and the code of their page can come. */
const QUIET_AFTER_MS = 1000;

/** How long the refresh sign takes to fade before the list closes over it. */
const FADE_MS = 200;

export class HomeScreen {
  readonly providers: ProvidersList;
  /** A refresh has done its work and the list is about to close. */
  isRefreshed = false;
  /** The user asked for new figures and there are none: these would pass for them. */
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
    this.scope.timer(QUIET_AFTER_MS, () => void preload(pages.providerPage));
  }

  /** After the providers did not come: the games and the figures may be missing for the same reason. */
  retry() {
    gameCatalogue.prepare();
    void this.loadFigures();
    return this.providers.refresh();
  }

  /** Fetches everything on the page anew. A second call while the first runs does nothing. */
  refreshHome() {
    return this.scope.act('refresh', async () => {
      this.isRefreshed = false;
      const [isComplete] = await Promise.all([
        youthMode.status.enabled || this.providers.refresh(),
        gameCatalogue.getCatalogueGames({ force: true }).catch(() => undefined),
        this.refreshFigures(),
      ]);
      this.isRefreshed = true;
      await new Promise<void>((resolve) => this.scope.timer(FADE_MS, resolve));
      if (isComplete) showSuccessToast('刷新成功');
      // The view that tells of it may lie below the screen.
      else showToast(this.providers.list.failure!, 'error');
    });
  }

  private loadFigures() {
    return this.scope.latest('figures', platformStats.refresh);
  }

  private async refreshFigures() {
    if (!(await this.loadFigures())) this.outdatedFigures = platformStats.current;
  }

  /** Shows the providers of a game, or those that are listed anyway. Gives whether there is a list to go to. */
  browseProviders(gameId?: string): boolean {
    if (youthModeGate('浏览大神')) return false;
    if (gameId && gameId !== this.providers.filter.gameId) void this.providers.narrow({ gameId });
    return true;
  }
}

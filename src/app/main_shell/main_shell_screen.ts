import { makeAutoObservable, when } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import { launch } from './launch';
import { type MainTabRequest, shellRequests } from './requests';
import { ShellTab } from './shell_tab';
import { COMMUNITY_TAB, TABS } from './tabs';
import { refreshUnreadCounts } from './unread_counts';

const DOUBLE_TAP_MS = 300;
const NEVER = Number.NEGATIVE_INFINITY;
/** By then the first tab has what it needs, and the code of the others can come. */
const QUIET_AFTER_MS = 3000;

export class MainShellScreen {
  readonly tabs = TABS.map((entry) => new ShellTab(entry));
  index = 0;
  /** The community shows a video on the whole screen. The other tabs look as ever. */
  private hasVideo = false;
  /** When the tab on screen was last tapped. */
  private tappedAt = NEVER;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable<MainShellScreen, 'tappedAt'>(
      this,
      { scope: false, tabs: false, tappedAt: false },
      { autoBind: true },
    );
    this.tabs[0]?.build();
    scope.listen(
      () => shellRequests.tab,
      (request) => request && this.follow(request),
    );
  }

  load() {
    this.scope.timer(QUIET_AFTER_MS, () => {
      for (const tab of this.tabs) void tab.load();
    });
    launch(() => this.scope.isShown).catch((error) => console.warn('The launch ended early', error));
  }

  get isImmersive() {
    return this.hasVideo && this.index === COMMUNITY_TAB;
  }

  setImmersive(immersive: boolean) {
    this.hasVideo = immersive;
  }

  tap(index: number) {
    if (index === this.index) {
      this.tapAgain();
      return;
    }
    lightHaptic();
    this.show(index);
    void refreshUnreadCounts();
  }

  private show(index: number) {
    this.index = index;
    this.tappedAt = NEVER;
    this.tabs[index]?.build();
  }

  private tapAgain() {
    const actions = this.tabs[this.index]?.actions;
    const now = performance.now();
    const isDouble = now - this.tappedAt < DOUBLE_TAP_MS;
    this.tappedAt = isDouble ? NEVER : now;
    if (!isDouble) actions?.scrollToTop?.();
    else if (actions?.reselect) {
      lightHaptic();
      void actions.reselect();
    }
  }

  private follow(request: MainTabRequest) {
    const tab = this.tabs[request.tabIndex];
    if (!tab) return;
    if (request.tabIndex !== this.index) this.show(request.tabIndex);
    void refreshUnreadCounts();
    if (!request.openShortVideos && !request.browseProviders) return;
    // The page may still be on its way, or asleep until the pages over the shell have left.
    const ready = when(
      () => tab.actions !== undefined,
      () => shellRequests.tab === request && tab.actions?.openRequest?.(request),
    );
    this.scope.own(ready);
  }
}

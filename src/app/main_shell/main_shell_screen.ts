import { makeAutoObservable, when } from 'mobx';
import { whenIdle } from '@/platform/idle';
import { stack } from '@/ui_kit/navigation/stack';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import { type MainTab, type MainTabRequest, shellRequests } from '../navigation/shell_requests';
import { pushService } from '../push/push_service';
import { launchScope, loadUserServices } from '../user_services/load_user_services';
import { startUrgentServices } from '../user_services/urgent_services';
import { keepTab, keptTab } from './last_tab';
import { ShellTab } from './shell_tab';
import { TABS } from './tabs';

const DOUBLE_TAP_MS = 300;
const NEVER = Number.NEGATIVE_INFINITY;
/** By then the first tab has what it needs, and the code of the others can come. */
const QUIET_AFTER_MS = 3000;

export class MainShellScreen {
  readonly tabs = TABS.map((entry) => new ShellTab(entry));
  /** The tab on screen. */
  current: MainTab = keptTab();
  /** The community shows a video on the whole screen. The other tabs look as ever. */
  private hasVideo = false;
  /** They come once the first tab stands. */
  private services: Awaited<ReturnType<typeof loadUserServices>> | undefined;
  /** When the tab on screen was last tapped. */
  private tappedAt = NEVER;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.tabNamed(this.current).build();
    scope.listen(
      () => shellRequests.tab,
      (request) => request && this.follow(request),
    );
  }

  load() {
    this.scope.timer(QUIET_AFTER_MS, () => {
      for (const tab of this.tabs) void tab.load();
    });
    startUrgentServices();
    this.startServices().catch((error) => console.warn('The launch ended early', error));
  }

  /** The number on the tab of messages. */
  get unreadMessages(): number {
    return this.services?.unreadOnMessagesTab() ?? 0;
  }

  private async startServices() {
    const { launch } = await launchScope.within(this.loadServices());
    await launch();
  }

  /** The first tab stands first, unless the user wants more already. */
  private async loadServices() {
    const isWanted = when(() => pushService.hasTap || this.current === 'messages' || stack.open.length > 1);
    await Promise.race([whenIdle(), isWanted]);
    isWanted.cancel();
    this.services = await loadUserServices();
    return this.services;
  }

  get isImmersive() {
    return this.hasVideo && this.current === 'community';
  }

  setImmersive(immersive: boolean) {
    this.hasVideo = immersive;
  }

  tap(name: MainTab) {
    if (name === this.current) {
      this.tapAgain();
      return;
    }
    lightHaptic();
    this.show(name);
    void this.services?.refreshUnreadCounts();
  }

  private tabNamed(name: MainTab): ShellTab {
    return this.tabs.find(({ entry }) => entry.name === name)!;
  }

  private show(name: MainTab) {
    this.current = name;
    keepTab(name);
    stack.tabChanges++;
    this.tappedAt = NEVER;
    this.tabNamed(name).build();
  }

  private tapAgain() {
    const { actions } = this.tabNamed(this.current);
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
    const tab = this.tabNamed(request.tab);
    if (request.tab !== this.current) this.show(request.tab);
    void this.services?.refreshUnreadCounts();
    if (!request.openShortVideos && !request.browseProviders) return;
    // The page may still be on its way, or asleep until the pages over the shell have left.
    const ready = when(
      () => tab.actions !== undefined,
      () => shellRequests.tab === request && tab.actions?.openRequest?.(request),
    );
    this.scope.own(ready);
  }
}

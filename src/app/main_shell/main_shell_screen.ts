import { makeAutoObservable, when } from 'mobx';
import { whenIdle } from '@/platform/idle';
import { stack } from '@/ui_kit/navigation/stack';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import { type MainTab, type MainTabRequest, shellRequests } from '../navigation/shell_requests';
import { pushService } from '../push/push_service';
import { launchScope, loadUserServices } from '../user_services/load_user_services';
import { startUrgentServices } from '../user_services/urgent_services';
import { storedTab, storeTab } from './last_tab';
import { ShellTab } from './shell_tab';
import { TABS } from './tabs';

const DOUBLE_TAP_MS = 300;
const NEVER = Number.NEGATIVE_INFINITY;
const PRELOAD_DELAY_MS = 3000;

export class MainShellScreen {
  readonly tabs = TABS.map((entry) => new ShellTab(entry));
  current: MainTab = storedTab();
  /** Whether the community tab shows a full-screen video. */
  private hasVideo = false;
  /** Undefined until loaded, which starts after the first tab has rendered. */
  private services: Awaited<ReturnType<typeof loadUserServices>> | undefined;
  /** The time of the last tap on the selected tab. */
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
    this.scope.timer(PRELOAD_DELAY_MS, () => {
      for (const tab of this.tabs) void tab.load();
    });
    startUrgentServices();
    this.startServices().catch((error) => console.warn('The launch ended early', error));
  }

  /** The badge of the messages tab. */
  get unreadMessages(): number {
    return this.services?.unreadOnMessagesTab() ?? 0;
  }

  private async startServices() {
    const { launch } = await launchScope.within(this.loadServices());
    await launch();
  }

  /** Waits until the first tab has rendered, unless the user already needs the services. */
  private async loadServices() {
    const needed = when(() => pushService.hasTap || this.current === 'messages' || stack.open.length > 1);
    await Promise.race([whenIdle(), needed]);
    needed.cancel();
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
    storeTab(name);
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
    // The page may still be loading, or be suspended until the pages above it have closed.
    const pending = when(
      () => tab.actions !== undefined,
      () => shellRequests.tab === request && tab.actions?.openRequest?.(request),
    );
    this.scope.onClose(pending);
  }
}

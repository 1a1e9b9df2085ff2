import { reaction } from 'mobx';
import { callApi, networkMonitor } from '@/core/network';
import { currentChatUserId } from '@/core/session/session';
import { SerialQueue } from '@/core/values/tasks';
import { callHost, type HostError } from '@/platform/host_channels';
import { lifecycle } from '@/platform/lifecycle';

const MAX_COUNT = 999;
const DEBOUNCE_MS = 80;
const RESUME_DELAY_MS = 2000;

/** Syncs the badge on the app icon with the device and the backend, which includes it in pushes. */
class BadgeSync {
  private unread: (() => number) | undefined;
  private onDevice: number | undefined;
  private onServer: number | undefined;
  private returning: ReturnType<typeof setTimeout> | undefined;
  private readonly deviceSteps = new SerialQueue();
  private readonly serverSteps = new SerialQueue();

  /** Does nothing after the first call. */
  start(unread: () => number) {
    if (this.unread) return;
    this.unread = unread;
    reaction(
      () => this.count,
      () => this.syncDevice(),
      { delay: DEBOUNCE_MS, fireImmediately: true },
    );
    reaction(
      () => networkMonitor.availability === 'online',
      (isOnline) => isOnline && this.syncServer(true),
    );
    reaction(
      () => lifecycle.state,
      (state) => {
        clearTimeout(this.returning);
        if (state === 'resumed') this.returning = setTimeout(() => this.syncServer(true), RESUME_DELAY_MS);
        if (['resumed', 'inactive', 'paused'].includes(state)) void this.syncDevice(true);
      },
    );
  }

  private get count() {
    return Math.min(Math.max(this.unread?.() ?? 0, 0), MAX_COUNT);
  }

  /** Reads the count when its turn comes, so that several changes need only one update. */
  private async syncDevice(force = false) {
    await this.deviceSteps.run(async () => {
      const { count } = this;
      if ((force || count !== this.onDevice) && (await setBadge(count))) this.onDevice = count;
    });
    await this.syncServer();
  }

  private syncServer(force = false) {
    const user = currentChatUserId();
    return this.serverSteps.run(async () => {
      const { count } = this;
      if (!user || user !== currentChatUserId() || (!force && count === this.onServer)) return;
      const isStored = await callApi('PUT', '/app/user/device/badge', '同步未读角标', {
        ifLost: 'fail',
        body: { count },
      }).then(
        () => true,
        () => false,
      );
      if (isStored && user === currentChatUserId()) this.onServer = count;
    });
  }
}

export const badgeSync = new BadgeSync();

/** Called by the login page to remove the badge of the previous account. */
export const clearBadge = () => setBadge(0);

async function setBadge(count: number): Promise<boolean> {
  try {
    await callHost('kelvaro/app_badge', 'setBadge', { count });
    return true;
  } catch (error) {
    const { code, isNoHandler } = error as Partial<HostError>;
    if (!isNoHandler) console.debug(`[ImAppBadge] sync failed: ${code ?? error}`);
    return false;
  }
}

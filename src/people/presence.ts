import { compareStructural, makeAutoObservable, observable, reaction } from 'mobx';
import { checkGroupResult } from '@/chat_service/chat_errors';
import { chatLogin } from '@/chat_service/login/chat_login';
import { chatPreferences } from '@/chat_service/preferences/chat_preferences';
import { isChatFeatureEnabled } from '@/core/config/feature_switches';
import { SessionScope } from '@/core/session/session_scope';
import { inBatches } from '@/core/values/list_readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { UserStatus } from '@/platform/chat_sdk/records';
import { lifecycle } from '@/platform/lifecycle';
import { socialRelations } from './social_relations';
import { Subscription } from './subscription';

const MOST_WATCHED = 200;
const MOST_AT_ONCE = 100;
const SETTLING_MS = 250;
const REFRESH_MS = 30_000;
const ONLINE = 1;

const deviceLabels: [RegExp, string][] = [
  [/ipad/, 'iPad在线'],
  [/iphone|\bios\b/, 'iPhone在线'],
  [/android/, '安卓在线'],
  [/harmony|\bohos\b/, '鸿蒙在线'],
  [/windows|win32|\bwin\b|\bweb\b|mac|osx|pc|desktop/, 'PC在线'],
];

/** Who is online among the people that pages show, and on which device. */
class Presence {
  private readonly interests = observable.map<string, readonly string[]>({}, { deep: false });
  private readonly statuses = observable.map<string, UserStatus>({}, { deep: false });
  private readonly subscription = new Subscription(
    '订阅在线状态',
    chatSdk.subscribeStatus,
    chatSdk.unsubscribeStatus,
  );
  private readonly scope = new SessionScope(() => this.forget());
  private refreshing: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable<Presence, 'subscription' | 'scope' | 'refreshing'>(
      this,
      { subscription: false, scope: false, refreshing: false },
      { autoBind: true },
    );
  }

  /** Start-up calls this once. */
  start() {
    reaction(() => this.watched, this.follow, {
      delay: SETTLING_MS,
      equals: compareStructural,
      fireImmediately: true,
    });
    reaction(
      () => !!this.watched?.length && lifecycle.state === 'resumed',
      (isNeeded) => {
        clearInterval(this.refreshing);
        if (isNeeded) this.refreshing = setInterval(() => this.refresh(), REFRESH_MS);
      },
    );
  }

  /** Tells whom a part of a page shows. An empty list ends it. */
  setStatusInterest(owner: string, imUserIds: readonly string[]) {
    if (imUserIds.length) this.interests.set(owner, imUserIds);
    else this.interests.delete(owner);
  }

  isOnline(imUserId: string): boolean {
    return this.statuses.get(imUserId)?.status === ONLINE;
  }

  /** "" for who is not watched. */
  presenceLabel(imUserId: string): string {
    const known = this.statuses.get(imUserId);
    if (!known) return '';
    if (known.status !== ONLINE) return '离线';
    const devices = isChatFeatureEnabled('device_model') ? known.devices.join(' ').toLowerCase() : '';
    return deviceLabels.find(([pattern]) => pattern.test(devices))?.[1] ?? '在线';
  }

  /** The chat service tells by itself who comes and goes. */
  take(told: readonly UserStatus[]) {
    for (const status of told) {
      if (this.watched?.includes(status.userId)) this.statuses.set(status.userId, status);
    }
  }

  /** Asks for those among the watched ones, or for all. */
  refresh(imUserIds?: readonly string[]): Promise<void> {
    const { watched = [] } = this;
    return this.load(imUserIds ? watched.filter((id) => imUserIds.includes(id)) : watched);
  }

  /** None while the chat cannot be asked. */
  private get watched(): readonly string[] | undefined {
    if (chatLogin.state !== 'online') return undefined;
    if (!chatPreferences.showOnlineStatus) return [];
    const friends = socialRelations.mutualFollows.map(({ imUserId }) => imUserId);
    return [...new Set([...[...this.interests.values()].flat(), ...friends])].slice(0, MOST_WATCHED);
  }

  private async follow(watched: readonly string[] | undefined) {
    if (!watched) return this.forget();
    for (const id of [...this.statuses.keys()]) if (!watched.includes(id)) this.statuses.delete(id);
    await this.subscription.follow(watched);
    await this.load(watched.filter((id) => !this.statuses.has(id)));
  }

  /** Without an answer it stays open who is there. */
  private async load(imUserIds: readonly string[]) {
    for (const ids of inBatches(imUserIds, MOST_AT_ONCE)) {
      await this.scope
        .within(chatSdk.statuses(ids))
        .then((answer) => this.take(checkGroupResult(answer, '加载在线状态')))
        .catch(() => {
          for (const id of ids) this.statuses.delete(id);
        });
    }
  }

  private forget() {
    this.subscription.forget();
    this.statuses.clear();
  }
}

export const presence = new Presence();
export const { setStatusInterest } = presence;

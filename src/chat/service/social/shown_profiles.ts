import { compareStructural, observable, reaction } from 'mobx';
import { onSessionCleared } from '@/core/session/session_events';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { chatLogin } from '../login/chat_login';
import { Subscription } from './subscription';

const MOST_SUBSCRIBED = 200;
const SETTLING_MS = 250;

interface ShownUsers {
  imUserIds: readonly string[];
  priority: number;
}

const shown = observable.map<string, ShownUsers>({}, { deep: false });
const subscription = new Subscription('订阅用户资料', chatSdk.subscribeProfiles, chatSdk.unsubscribeProfiles);

/**
 * Tells whose names and pictures a page shows, so that they stay right. Where all pages together show too many,
 * those of a higher priority win. An empty list ends it.
 */
export function registerVisibleUsers(page: string, imUserIds: readonly string[], priority: number) {
  if (imUserIds.length) shown.set(page, { imUserIds, priority });
  else shown.delete(page);
}

const mostImportant = (): string[] => {
  const byPriority = [...shown.values()].sort((one, other) => other.priority - one.priority);
  return [...new Set(byPriority.flatMap(({ imUserIds }) => imUserIds))].slice(0, MOST_SUBSCRIBED);
};

/** Start-up calls this once. */
export function followShownProfiles() {
  onSessionCleared(() => subscription.forget());
  reaction(
    () => (chatLogin.state === 'online' ? mostImportant() : undefined),
    (ids) => (ids ? subscription.follow(ids) : subscription.forget()),
    { delay: SETTLING_MS, equals: compareStructural, fireImmediately: true },
  );
}

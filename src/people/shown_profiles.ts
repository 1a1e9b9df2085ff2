import { compareStructural, observable, reaction } from 'mobx';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { chatLogin } from '@/chat_service/login/chat_login';
import { onSessionCleared } from '@/core/session/session_events';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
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

/** After those on a page come the partners of all chats, so that no row comes back with an old name. */
const mostImportant = (): string[] => {
  const byPriority = [...shown.values()].sort((one, other) => other.priority - one.priority);
  const partners = conversationStore.conversations.filter(({ type }) => type === 'c2c');
  const ids = [
    ...byPriority.flatMap(({ imUserIds }) => imUserIds),
    ...partners.map(({ targetId }) => targetId),
  ];
  return [...new Set(ids)].slice(0, MOST_SUBSCRIBED);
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

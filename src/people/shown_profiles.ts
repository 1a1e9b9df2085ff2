import { compareStructural, observable, reaction } from 'mobx';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { chatLogin } from '@/chat_service/login/chat_login';
import { onSessionCleared } from '@/core/session/session_events';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { Subscription } from './subscription';

const MAX_SUBSCRIBED = 200;
const DEBOUNCE_MS = 250;

interface ShownUsers {
  imUserIds: readonly string[];
  priority: number;
}

const shown = observable.map<string, ShownUsers>({}, { deep: false });
const subscription = new Subscription('订阅用户资料', chatSdk.subscribeProfiles, chatSdk.unsubscribeProfiles);

/**
 * Registers the users whose names and avatars a page shows, to keep them up to date. If there are too many,
 * those with a higher priority win. An empty list unregisters the page.
 */
export function registerVisibleUsers(page: string, imUserIds: readonly string[], priority: number) {
  if (imUserIds.length) shown.set(page, { imUserIds, priority });
  else shown.delete(page);
}

/** The users on open pages come first, then the partners of all chats. */
const usersByPriority = (): string[] => {
  const byPriority = [...shown.values()].sort((one, other) => other.priority - one.priority);
  const partners = conversationStore.conversations.filter(({ type }) => type === 'c2c');
  const ids = [
    ...byPriority.flatMap(({ imUserIds }) => imUserIds),
    ...partners.map(({ targetId }) => targetId),
  ];
  return [...new Set(ids)].slice(0, MAX_SUBSCRIBED);
};

/** Called once at start-up. */
export function followShownProfiles() {
  onSessionCleared(() => subscription.forget());
  reaction(
    () => (chatLogin.state === 'online' ? usersByPriority() : undefined),
    (ids) => (ids ? subscription.follow(ids) : subscription.forget()),
    { delay: DEBOUNCE_MS, equals: compareStructural, fireImmediately: true },
  );
}

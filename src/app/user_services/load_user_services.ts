import { SessionScope } from '@/core/session/session_scope';
import { retryUntilSuccess } from '@/core/values/tasks';

/**
 * Loads the services of the signed-in user, such as the chat, unread counts and prompts. They are loaded
 * after the first page because of their size, with retries.
 */
export const loadUserServices = () => retryUntilSuccess(() => import('./user_services'));

/** Cancels the launch if the user signs out while the services load. */
export const launchScope = new SessionScope();

import { SessionScope } from '@/core/session/session_scope';
import { untilItSucceeds } from '@/core/values/tasks';

/**
 * What runs for the signed-in user: the chat, the counts, the prompts. It is much code, which comes after the first
 * page; without a network it is asked for again.
 */
export const loadUserServices = () => untilItSucceeds(() => import('./user_services'));

/** Nothing is started for a user who has left while the services were on their way. */
export const launchScope = new SessionScope(() => undefined);

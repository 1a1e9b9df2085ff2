import { untilItSucceeds } from '@/core/values/tasks';

/**
 * What runs for the signed-in user: the chat, the counts, the prompts. It is much code, which comes after the first
 * page; without a network it is asked for again.
 */
export const loadUserServices = () => untilItSucceeds(() => import('./user_services'));

import type { ChatCalls } from './calls';

/** Calls that only look: they are answered anew each time. Every feature of the chat stands here once. */
export const chatReads: ChatCalls = {};

/** Calls that change something: one that comes twice runs once. */
export const chatChanges: ChatCalls = {};

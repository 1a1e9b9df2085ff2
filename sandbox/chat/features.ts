import type { ChatCalls } from './calls';
import { groupChanges, groupReads } from './groups/calls';
import { peopleChanges, peopleReads } from './people/calls';

/** Calls that only look: they are answered anew each time. Every feature of the chat stands here once. */
export const chatReads: ChatCalls = { ...peopleReads, ...groupReads };

/** Calls that change something: one that comes twice runs once. */
export const chatChanges: ChatCalls = { ...peopleChanges, ...groupChanges };

import type { ChatCalls } from './calls';
import { conversationChanges, conversationReads } from './conversation_calls';
import { groupChanges, groupReads } from './groups/calls';
import { historyReads } from './messages/history';
import { languageReads } from './messages/languages';
import { receiptChanges, receiptReads } from './messages/receipts';
import { sendingChanges, sendingReads } from './messages/sending';
import { peopleChanges, peopleReads } from './people/calls';

/** Calls that only look: they are answered anew each time. Every feature of the chat stands here once. */
export const chatReads: ChatCalls = {
  ...conversationReads,
  ...groupReads,
  ...historyReads,
  ...languageReads,
  ...peopleReads,
  ...receiptReads,
  ...sendingReads,
  ping: () => undefined,
};

/** Calls that change something: one that comes twice runs once. */
export const chatChanges: ChatCalls = {
  ...conversationChanges,
  ...groupChanges,
  ...peopleChanges,
  ...receiptChanges,
  ...sendingChanges,
};

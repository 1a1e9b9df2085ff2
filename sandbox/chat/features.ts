import type { ChatCalls } from './calls';
import { conversationChanges, conversationReads } from './conversation_calls';
import { groupChanges, groupReads } from './groups/calls';
import { historyReads } from './messages/history';
import { languageReads } from './messages/languages';
import { receiptChanges, receiptReads } from './messages/receipts';
import { sendingChanges, sendingReads } from './messages/sending';
import { peopleChanges, peopleReads } from './people/calls';

/** Calls without side effects, which run again when repeated. Every chat feature is listed here once. */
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

/** Calls with side effects, which run only once when repeated. */
export const chatChanges: ChatCalls = {
  ...conversationChanges,
  ...groupChanges,
  ...peopleChanges,
  ...receiptChanges,
  ...sendingChanges,
};

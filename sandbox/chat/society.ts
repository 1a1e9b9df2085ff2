import type { ChatGroups, ChatPeople } from './calls';

/** Answers what the gateway asks about people. */
export const chatPeople: ChatPeople = {
  remarkOf: () => '',
  hasBlocked: () => false,
  areMutual: () => true,
  presenceChanged: () => {},
};

/** Answers what the gateway asks about groups. */
export const chatGroups: ChatGroups = { find: () => undefined };

import { relationsIn } from '../follows/relations';
import type { ChatGroups, ChatPeople } from './calls';
import { groupsIn } from './groups/groups';
import { presenceChanged } from './people/presence';

/** Answers what the gateway asks about people. */
export const chatPeople: ChatPeople = {
  remarkOf: (world, owner, other) => relationsIn(world).remarkFor(owner, other),
  hasBlocked: (world, owner, other) => relationsIn(world).hasBlocked(owner, other),
  areMutual: (world, one, other) => relationsIn(world).areMutual(one, other),
  presenceChanged: (world, account) => presenceChanged(world, account),
};

/** Answers what the gateway asks about groups. */
export const chatGroups: ChatGroups = {
  find: (world, groupId) => groupsIn(world).find(groupId),
};

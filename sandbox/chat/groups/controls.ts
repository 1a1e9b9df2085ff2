/*
 * Lets a sandbox user play the other people in a group, who are picked by phone number and public
 * group number. The actions run through the same functions as the app's own calls, so their checks
 * and notifications apply here too. Lookups that fail in this code throw plain errors with a
 * readable text instead of the numeric group codes.
 */
import { accountWith } from '../../control';
import type { World } from '../../world';
import { decidersOf, openApplication } from './applications';
import { barredFromGroupsIn } from './changes/creation';
import { decide, invite, join } from './changes/joining';
import { dissolve, kick, quit } from './changes/leaving';
import { muteMember, nameAdmin } from './changes/settings';
import type { ChatGroup } from './group';
import { groupsIn } from './groups';

interface Deed {
  phone: string;
  groupNo: string;
}

/** Actions of other people in groups. Those that need a role are performed by the owner. */
export const groupControls = {
  joinGroup(world: World, { phone, groupNo, text = '' }: Deed & { text?: string }) {
    join(world, accountWith(world, phone), groupWith(world, groupNo).groupId, text);
  },

  leaveGroup(world: World, { phone, groupNo }: Deed) {
    quit(world, accountWith(world, phone), groupWith(world, groupNo).groupId);
  },

  // As the owner invites, no approval is needed. A friend of the owner or someone who has applied
  // joins at once, while others get an invitation to answer.
  inviteToGroup(world: World, { phone, groupNo }: Deed) {
    const { group, owner, target } = inGroup(world, { phone, groupNo });
    invite(world, owner, group.groupId, [target.imUserId]);
  },

  decideApplication(world: World, { phone, groupNo, accept = true, text = '' }: Deed & Decision) {
    const application = openApplication(world, groupWith(world, groupNo), accountWith(world, phone));
    if (!application) throw new Error(`${phone} has not applied`);
    // The first decider acts, whoever that is. After an approved invitation between people who are
    // not friends, a second call answers the application that decide has opened for the invited
    // person.
    decide(world, decidersOf(application)[0]!, application, accept, text);
  },

  removeFromGroup(world: World, { phone, groupNo }: Deed) {
    const { group, owner, target } = inGroup(world, { phone, groupNo });
    kick(world, owner, group.groupId, [target.imUserId]);
  },

  // Lasts half an hour unless told otherwise. With 0 seconds it lifts the mute.
  muteInGroup(world: World, { phone, groupNo, seconds = 1800 }: Deed & { seconds?: number }) {
    const { group, owner, target } = inGroup(world, { phone, groupNo });
    muteMember(world, owner, group.groupId, target.imUserId, seconds);
  },

  nameGroupAdmin(world: World, { phone, groupNo, admin = true }: Deed & { admin?: boolean }) {
    const { group, owner, target } = inGroup(world, { phone, groupNo });
    nameAdmin(world, owner, group.groupId, target.imUserId, admin);
  },

  // Works without an owner, as dissolve checks no role.
  dissolveGroup(world: World, { groupNo }: { groupNo: string }) {
    dissolve(world, groupWith(world, groupNo));
  },

  barFromGroups(world: World, { phone, barred = true }: { phone: string; barred?: boolean }) {
    if (barred) barredFromGroupsIn(world).add(accountWith(world, phone));
    else barredFromGroupsIn(world).delete(accountWith(world, phone));
  },
};

interface Decision {
  accept?: boolean;
  text?: string;
}

function groupWith(world: World, groupNo: string): ChatGroup {
  const group = groupsIn(world).withNumber(groupNo);
  if (!group) throw new Error(`No group has the number ${groupNo}`);
  return group;
}

/**
 * For actions performed by the owner. The target need not be a member, since invitations go
 * through here as well.
 */
function inGroup(world: World, { phone, groupNo }: Deed) {
  const group = groupWith(world, groupNo);
  if (!group.owner) throw new Error(`Nobody owns the group ${groupNo}`);
  return { group, owner: group.owner, target: accountWith(world, phone) };
}

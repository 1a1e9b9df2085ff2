import type { Account } from '../../../accounts';
import type { World } from '../../../world';
import { roles } from '../group';
import { groupsIn } from '../groups';
import { dissolve, expel } from './leaving';
import { postTip, tipTypes } from './news';

/** Removes a closed account from its groups. Its own groups pass to an administrator or the longest member. */
export function leaveAllGroups(world: World, me: Account) {
  for (const group of groupsIn(world).of(me)) {
    if (group.groupType !== 'Community') continue;
    if (group.owner === me) {
      const heir = group.leaders[1] ?? group.members().find((member) => member !== me);
      if (!heir) {
        dissolve(world, group);
        continue;
      }
      group.setRole(me, roles.member);
      group.setRole(heir, roles.owner);
    }
    postTip(world, group, tipTypes.left, { operator: me });
    expel(world, group, [me]);
  }
}

import type { Account } from '../../../accounts';
import { relationsIn } from '../../../follows/relations';
import { gamesIn } from '../../../games/games';
import { refuse } from '../../../routes';
import { type World, worldPart } from '../../../world';
import { youthModeIn } from '../../../youth_mode/youth_mode';
import { admission, type ChatGroup, roles } from '../group';
import { checkLength, checkName, groupsIn, hasAllGroups, limits, refuseGroup } from '../groups';
import { postCreation, tellOfGroup } from './news';

/** Accounts that may not create groups. */
export const barredFromGroupsIn = worldPart(() => new Set<Account>());

export function checkMayCreate(world: World, me: Account) {
  if (barredFromGroupsIn(world).has(me) || youthModeIn(world).guardOf(me).enabled) refuseGroup(10120);
  if (hasAllGroups(world, me)) refuseGroup(10036);
}

type Wish = Pick<ChatGroup, 'name' | 'introduction' | 'faceUrl'> & {
  friends: Account[];
  isPublic: boolean;
  gameId: string;
};

/** Creates a group with the chosen friends. */
export function createOwnGroup(
  world: World,
  me: Account,
  { friends, isPublic, gameId, ...looks }: Wish,
): ChatGroup {
  checkMayCreate(world, me);
  if (!checkName(looks.name, limits.name)) refuseGroup(10004);
  checkLength(looks.introduction, limits.introduction);
  if (friends.length > limits.chosenAtCreation) refuseGroup(10005);
  if (!friends.every((friend) => relationsIn(world).areMutual(me, friend))) refuse('只能邀请互相关注的好友');
  if (isPublic && !gamesIn(world).some(({ id }) => id === gameId)) refuse('公开群请选择所属游戏');
  const group = groupsIn(world).open({ ...looks, groupType: 'Community', gameId: isPublic ? gameId : '' });
  group.add(me, roles.owner);
  for (const friend of friends) if (!hasAllGroups(world, friend)) group.add(friend);
  postCreation(world, group);
  tellOfGroup(world, group, group.members(), false);
  return group;
}

/**
 * Creates the group of an order or a dispute. It has no owner: only the platform adds people with `admit` and ends it
 * with `dissolve`. The caller posts the first card.
 */
export function createOrderGroup(world: World, name: string, people: Account[], groupNo?: string): ChatGroup {
  const { closed } = admission;
  const group = groupsIn(world).open({
    name,
    groupNo,
    groupType: 'Work',
    addOption: closed,
    approveOption: closed,
  });
  for (const account of people) group.add(account);
  tellOfGroup(world, group, people, false);
  return group;
}

/** Creates an order hall, in which only the platform writes. Providers join freely, and messages are not stored. */
export const createHall = (world: World, name: string): ChatGroup =>
  groupsIn(world).open({ name, groupType: 'AVChatRoom' });

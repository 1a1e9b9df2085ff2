import { createHash, randomInt } from 'node:crypto';
import { faultOfName } from '../../../src/people/nickname';
import type { Account } from '../../accounts';
import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';
import { ChatGroup, type GroupSeed, type Role, roles } from './group';

export const limits = {
  members: 500,
  /** Per person, without the groups of orders. */
  groups: 200,
  chosenAtCreation: 99,
  invitedAtOnce: 20,
  name: 60,
  introduction: 500,
  notice: 10_000,
  nameCard: 20,
  application: 50,
};

const refusals = {
  10004: '群操作参数异常，请重试',
  10005: '操作人数过多，请减少后重试',
  10007: '你没有执行该操作的权限',
  10009: '群主不能直接退出，请先转让或解散群聊',
  10010: '群聊不存在或已解散',
  10013: '对方已经是群成员',
  10014: '群成员数量已达上限',
  10016: '本次群操作已被后台拦截',
  10019: '指定用户不存在',
  10024: '该请求已处理，无需重复操作',
  10036: '可创建或加入的群聊数量已达上限',
  10120: '当前账号未开通建群权限',
};

/** Refuses a call with an error code for groups. */
export const refuseGroup = (code: keyof typeof refusals): never => refuse(refusals[code], code);

export class Groups {
  private readonly byId = new Map<string, ChatGroup>();

  constructor(private readonly world: World) {}

  open(seed: Omit<GroupSeed, 'groupId' | 'groupNo'> & { groupNo?: string }): ChatGroup {
    const groupNo = seed.groupNo ?? String(randomInt(10_000_000, 100_000_000));
    const groupId = `tvg_${createHash('sha256').update(groupNo).digest('hex').slice(0, 12)}`;
    if (this.byId.has(groupId)) return this.open(seed);
    const group = new ChatGroup(this.world, { ...seed, groupId, groupNo });
    this.byId.set(groupId, group);
    return group;
  }

  all = (): ChatGroup[] => [...this.byId.values()].filter(({ isDissolved }) => !isDissolved);
  /** Includes dissolved groups. */
  find = (groupId: string): ChatGroup | undefined => this.byId.get(groupId);
  withNumber = (groupNo: string): ChatGroup | undefined =>
    this.all().find((group) => group.groupNo === groupNo);
  /** The groups of a person, without order halls. */
  of = (account: Account): ChatGroup[] =>
    this.all().filter((group) => group.groupType !== 'AVChatRoom' && group.has(account));
}

export const groupsIn = worldPart((world) => new Groups(world));

/** Finds a group for one of its members, and refuses everyone else. */
export function groupOf(world: World, me: Account, groupId: string): ChatGroup {
  const group = groupsIn(world).find(groupId);
  return group?.has(me) ? group : refuseGroup(10010);
}

export function groupLedBy(world: World, me: Account, groupId: string, least: Role = roles.admin): ChatGroup {
  const group = groupOf(world, me, groupId);
  return group.roleOf(me) >= least ? group : refuseGroup(10007);
}

export function memberWith(group: ChatGroup, imUserId: string): Account {
  return group.members().find((account) => account.imUserId === imUserId) ?? refuseGroup(10019);
}

export function checkLength(text: string, limit: number): string {
  return [...text].length > limit ? refuseGroup(10004) : text;
}

/** Checks the name of a group or the name card of a member. */
export function checkName(name: string, limit: number): string {
  return faultOfName(name) ? refuseGroup(10016) : checkLength(name, limit);
}

/** Refuses if the group is full or the person is in too many groups. */
export function checkRoom(world: World, group: ChatGroup, newcomer: Account) {
  if (group.memberCount >= limits.members) refuseGroup(10014);
  if (hasAllGroups(world, newcomer)) refuseGroup(10036);
}

export const hasAllGroups = (world: World, account: Account): boolean =>
  groupsIn(world)
    .of(account)
    .filter(({ groupType }) => groupType === 'Community').length >= limits.groups;

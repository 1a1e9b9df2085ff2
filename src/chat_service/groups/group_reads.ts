import { currentChatUserId } from '@/core/session/session';
import { textOf } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { ChatAnswer, Group, Member } from '@/platform/chat_sdk/records';
import { ChatOperationError, checkGroupResult, GROUP_GONE_CODES } from '../chat_errors';
import { type ChatConversation, placeholderConversation } from '../conversations/conversation';
import { memberName, pickDisplayName, UNNAMED_MEMBER } from '../messages/display_name';

/** A group from the chat service. The backend has its own record with number and full texts. */
export type GroupProfile = Omit<Group, 'unread' | 'messageFlag' | 'lastMessageTime'>;

/** A group and the user's membership. */
export interface GroupSelfInfo extends GroupProfile {
  nameCard: string;
  /** In seconds since 1970. 0 if not muted. */
  muteUntil: number;
}

export interface GroupMember extends Pick<Member, 'userId' | 'nameCard' | 'faceUrl' | 'role' | 'muteUntil'> {
  name: string;
  /** The name that everyone sees. `name` may be the user's remark. */
  publicName: string;
}

interface GroupHeaderCounts {
  memberCount?: number;
  onlineCount?: number;
  /** The group no longer exists, or the user is no longer a member. */
  groupGone: boolean;
}

export interface GroupSearchHit {
  conversation: ChatConversation;
  /** Names of matching members. Empty if the group's own name matches. */
  matchedMembers: string[];
}

const LAST_PAGE = '0';
const MOST_NAMED = 4;
const isGone = (code: number) => GROUP_GONE_CODES.includes(code);

export async function loadGroupProfile(groupId: string): Promise<GroupProfile> {
  const [found] = checkGroupResult(await chatSdk.groupsInfo([groupId]), '加载群资料');
  const { code, message: desc, info } = found ?? { code: -1, message: '' };
  const group = checkGroupResult({ code, desc, data: info }, '加载群资料');
  if (!group) throw new ChatOperationError('加载群资料', -1, '', 'group');
  return toGroupProfile(group);
}

export const toGroupProfile = (group: Group): GroupProfile => ({
  ...group,
  name: groupNameOf(group),
  faceUrl: textOf(group.faceUrl),
});

/** `nextSeq` is undefined after the last page. */
export async function loadGroupMembers(groupId: string, from = '0') {
  const page = checkGroupResult(await chatSdk.members(groupId, from), '加载群成员');
  return {
    members: page.members.map(toGroupMember),
    nextSeq: page.nextSeq === LAST_PAGE ? undefined : page.nextSeq,
  };
}

export async function loadMyGroupMembership(groupId: string): Promise<GroupSelfInfo> {
  const [group, answer] = await Promise.all([loadGroupProfile(groupId), askAboutMyself(groupId)]);
  const [myself] = checkGroupResult(answer, '加载群资料');
  const { nameCard = '', role = group.role, muteUntil = 0 } = myself ?? {};
  return { ...group, nameCard: nameCard.trim(), role, muteUntil };
}

/** Whether the user is a member, or undefined if the request failed. */
export async function checkMembership(groupId: string): Promise<boolean | undefined> {
  const { code, data } = await askAboutMyself(groupId);
  if (isGone(code)) return false;
  return code === 0 ? !!data?.some(({ userId }) => userId === currentChatUserId()) : undefined;
}

/** False if the request failed. */
export const checkLeftGroup = async (groupId: string): Promise<boolean> =>
  (await checkMembership(groupId)) === false;

export async function loadGroupHeaderCounts(groupId: string): Promise<GroupHeaderCounts> {
  const [groups, online] = await Promise.all([chatSdk.groupsInfo([groupId]), chatSdk.onlineCount(groupId)]);
  const found = groups.data?.[0];
  if (isGone(groups.code) || isGone(found?.code ?? 0)) return { groupGone: true };
  return {
    memberCount: found?.info?.memberCount || undefined,
    onlineCount: online.data || undefined,
    groupGone: false,
  };
}

/** Finds the user's groups by their name or by a member. */
export async function searchJoinedGroups(words: string): Promise<GroupSearchHit[]> {
  const keyword = words.trim();
  if (!keyword) return [];
  const joined = checkGroupResult(await chatSdk.joinedGroups(), '加载已加入群聊');
  const ids = joined.map(({ groupId }) => groupId);
  const [named, people] = await Promise.all([
    searchBoth((source) => chatSdk.searchGroups(source, [keyword])),
    searchBoth((source) => chatSdk.searchMembers(source, [keyword], ids)),
  ]);
  const fitting = new Set(named?.map(({ groupId }) => groupId));
  return joined
    .map((group) => ({ group, matchedMembers: namesOf(people?.[group.groupId]) }))
    .filter(({ group, matchedMembers }) => fitting.has(group.groupId) || matchedMembers.length)
    .map(({ group, matchedMembers }) => ({ conversation: conversationWith(group), matchedMembers }))
    .sort(byMatch);
}

/**
 * Searches the chat service, and the local cache if that fails or finds nothing. If neither has a hit, a failure is
 * thrown.
 */
async function searchBoth<T extends object>(search: (source: 'cloud' | 'local') => Promise<ChatAnswer<T>>) {
  const isFound = ({ data }: ChatAnswer<T>) => Object.keys(data ?? {}).length > 0;
  const cloud = await search('cloud');
  if (isFound(cloud)) return cloud.data;
  const local = await search('local');
  return isFound(local) ? local.data : checkGroupResult(cloud, '搜索群聊');
}

const askAboutMyself = (groupId: string) => chatSdk.membersInfo(groupId, [currentChatUserId() ?? '']);

export function toGroupMember(member: Member): GroupMember {
  const { userId, nameCard, nickname, faceUrl, role, muteUntil } = member;
  return {
    userId,
    nameCard: nameCard.trim(),
    name: memberName(member),
    publicName: pickDisplayName([nameCard, nickname], UNNAMED_MEMBER, [userId]),
    faceUrl,
    role,
    muteUntil,
  };
}

const groupNameOf = ({ name, groupId }: Group) => pickDisplayName([name], '群聊', [groupId]);

const namesOf = (members: Member[] = []) =>
  members
    .map(memberName)
    .filter((name) => name !== UNNAMED_MEMBER)
    .slice(0, MOST_NAMED);

const conversationWith = (group: Group): ChatConversation => ({
  ...placeholderConversation(
    { type: 'group', targetId: group.groupId },
    groupNameOf(group),
    textOf(group.faceUrl) || undefined,
  ),
  groupType: group.groupType,
  unreadCount: group.unread,
  doNotDisturb: group.messageFlag !== 0,
  lastTime: group.lastMessageTime ? new Date(group.lastMessageTime * 1000) : undefined,
});

/** Groups with a matching name come before those with a matching member. */
const byMatch = (one: GroupSearchHit, other: GroupSearchHit) =>
  Number(one.matchedMembers.length > 0) - Number(other.matchedMembers.length > 0) ||
  one.conversation.name.localeCompare(other.conversation.name, 'zh');

import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { checkGroupResult } from './chat_errors';
import type { GroupProfile } from './groups/group_reads';
import { memberName } from './messages/display_name';
import { joinedGroups } from './social/joined_groups';

/** A group of the user that a word fits: by its name, or by the people in it. */
export interface GroupHit {
  group: GroupProfile;
  /** Of the members who fit; none when it is the group's own name. */
  memberNames: readonly string[];
}

export async function searchJoinedGroups(keyword: string): Promise<GroupHit[]> {
  if (!joinedGroups.groups.length) await joinedGroups.loadJoinedGroups();
  const { groups } = joinedGroups;
  const word = keyword.toLowerCase();
  const members = groups.length ? await searchMembers(keyword, groups) : {};
  return groups.flatMap((group) => {
    if (group.name.toLowerCase().includes(word)) return { group, memberNames: [] };
    const memberNames = (members[group.groupId] ?? []).map(memberName);
    return memberNames.length ? { group, memberNames } : [];
  });
}

/** The chat service knows more than this device, which answers when there is no connection. */
async function searchMembers(keyword: string, groups: readonly GroupProfile[]) {
  const ids = groups.map(({ groupId }) => groupId);
  const ask = async (source: 'cloud' | 'local') =>
    checkGroupResult(await chatSdk.searchMembers(source, [keyword], ids), '搜索群成员');
  return ask('cloud').catch(() => ask('local'));
}

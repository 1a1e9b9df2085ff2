import { type GroupMember, loadGroupMembers } from '@/chat_service/groups/group_reads';
import { socialRelations } from '@/people/social_relations';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';
import { secondsMuted } from './group_service/group_rights';
import { memberChanges } from './group_service/member_changes';

/** The members of a group as a list. Its `total` is unknown. */
export function groupMemberList(scope: ScreenScope, groupId: string): PagedList<GroupMember> {
  const list: PagedList<GroupMember> = new PagedList<GroupMember>(
    scope,
    pagesByCursor(async (cursor) => {
      // A refresh loads as many rows as before, so that the scroll position stays.
      const wanted = cursor ? 0 : list.rows.length;
      const rows: GroupMember[] = [];
      let next = cursor;
      do {
        const { members, nextSeq } = await loadGroupMembers(groupId, next);
        rows.push(...members);
        next = nextSeq === next ? undefined : nextSeq;
      } while (next && rows.length < wanted);
      return { rows, nextCursor: next };
    }),
    ({ userId }) => userId,
  );
  scope.onClose(
    memberChanges.listen(({ groupId: changed, userId, news }) => {
      if (changed !== groupId) return;
      const rows = list.rows.map((member) => (member.userId === userId ? { ...member, ...news } : member));
      list.change(news ? rows : rows.filter((member) => member.userId !== userId));
    }),
  );
  return list;
}

/** The chat service's count can be stale, so a complete list counts instead. */
export function countMembers({ rows, isLoaded, hasMore }: PagedList<GroupMember>, told = 0): number {
  return isLoaded && !hasMore ? rows.length : Math.max(rows.length, told);
}

/** The user's own remark comes first, then the member's name in the group. */
export function memberName({ userId, nameCard, name }: GroupMember): string {
  const person = socialRelations.findRelation(userId);
  return person?.remark || nameCard || person?.nickname || name;
}

export const memberPicture = ({ userId, faceUrl }: GroupMember): string | undefined =>
  socialRelations.findRelation(userId)?.avatar || faceUrl || undefined;

export const isMuted = ({ muteUntil }: Pick<GroupMember, 'muteUntil'>): boolean =>
  secondsMuted(muteUntil) > 0;

import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import type { PeopleInSight } from '@/people/people_in_sight';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { useHold } from '@/ui_kit/gestures';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import ChevronIcon from '~icons/ic/round-chevron-right';
import MuteIcon from '~icons/ic/round-mic-off';
import { GroupRoleBadge } from '../group_marks';
import { isMuted, memberName, memberPicture } from '../group_members';
import type { GroupProfileScreen } from './group_profile_screen';

interface MemberTileProps {
  member: GroupMember;
  people: PeopleInSight;
  onTap: () => void;
  onManage: (() => void) | undefined;
}

const GroupMemberTile = observer(({ member, people, onTap, onManage }: MemberTileProps) => {
  const { userId, role } = member;
  const name = memberName(member);
  const hold = useHold<HTMLButtonElement>(() => onManage?.());
  useEffect(() => people.show(userId), [people, userId]);
  return (
    <Tappable
      ref={onManage && hold}
      onTap={onTap}
      className="flex min-w-0 flex-col items-center gap-3 px-2 py-8"
    >
      <span className="relative mb-3">
        <InitialAvatar id={userId} name={name} url={memberPicture(member)} size={46} />
        {isMuted(member) && (
          <span className="absolute -end-3 -bottom-3 flex size-20 items-center justify-center rounded-full border-2 border-surface bg-danger text-white">
            <MuteIcon role="img" aria-label="禁言中" className="size-12" />
          </span>
        )}
      </span>
      <span className="max-w-full truncate text-11">{name}</span>
      <GroupRoleBadge role={role} compact />
    </Tappable>
  );
});

interface GroupMembersPreviewProps {
  screen: GroupProfileScreen;
  onViewAll: () => void;
}

/** The first members, owner and admins first. */
export const GroupMembersPreview = observer(({ screen, onViewAll }: GroupMembersPreviewProps) => {
  const { members, people } = screen;
  return (
    <section className="rounded-16 bg-surface px-10 pt-2 pb-6">
      <Tappable onTap={onViewAll} className="flex min-h-44 w-full items-center ps-6 text-start">
        <span className="grow text-14 font-extrabold tabular-nums">群成员 · {screen.memberCount}</span>
        <span className="text-12 text-secondary">查看全部</span>
        <ChevronIcon className="size-18 text-tertiary rtl:-scale-x-100" />
      </Tappable>
      {members.failure && !members.isLoaded && (
        <div className="pb-14">
          <RetryPill onRetry={members.refresh} message="群成员加载失败" />
        </div>
      )}
      <div className="grid grid-cols-5">
        {screen.shownMembers.map((member) => (
          <GroupMemberTile
            key={member.userId}
            member={member}
            people={people}
            onTap={() => screen.openMember(member)}
            onManage={screen.canManage(member) ? () => void screen.manage(member) : undefined}
          />
        ))}
      </div>
    </section>
  );
});

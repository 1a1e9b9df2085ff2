import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import { GroupRoleBadge } from '@/groups/group_marks';
import { memberPicture } from '@/groups/group_members';
import { socialRelations } from '@/people/social_relations';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SearchField } from '@/ui_kit/inputs/search_field';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import { useScreen } from '@/ui_kit/screen_model';
import GroupIcon from '~icons/ic/round-groups';
import { MemberPickerScreen } from './member_picker_screen';
import { EVERYBODY, type MentionTarget } from './mention_target';

interface MemberPickerParams {
  title: string;
  groupId: string;
  /** Also offers "all members", if the user may mention them. */
  allowEveryone?: boolean;
}

const MemberPickerSheet: PageView<MemberPickerParams, MentionTarget> = observer(
  ({ title, groupId, allowEveryone = false, close }) => {
    const screen = useScreen((scope) => new MemberPickerScreen(scope, groupId, allowEveryone));
    const { members, shown, search } = screen;
    return (
      <SheetFrame title={title} heightFactor={0.78} flush>
        <div className="px-18">
          <SearchField
            value={search}
            onChange={(words) => {
              screen.search = words;
            }}
            placeholder="搜索群成员"
          />
        </div>
        <div className="mt-10 h-[78dvh] min-h-0 shrink">
          <PullToRefreshList
            className="px-12 pb-[calc(12px+env(safe-area-inset-bottom,0px))]"
            list={members}
            rows={shown}
            holdsPlace={search}
            keyOf={({ userId }) => userId}
            loadingText="加载群成员"
            failureTitle="群成员加载失败"
            empty={
              <EmptyStateView
                compact
                icon={GroupIcon}
                title={search.trim() ? '没有匹配的成员' : '群里还没有其他成员'}
              />
            }
            row={(member) => (
              <MemberRow
                screen={screen}
                member={member}
                onTap={() => close({ userId: member.userId, displayName: member.publicName })}
              />
            )}
          >
            {screen.offersEveryone && <EverybodyRow onTap={() => close(EVERYBODY)} />}
          </PullToRefreshList>
        </div>
      </SheetFrame>
    );
  },
);

const ROW = 'flex min-h-58 w-full items-center gap-12 rounded-14 px-6 py-8 text-start';

const EverybodyRow = ({ onTap }: { onTap: () => void }) => (
  <Tappable press="tint" className={ROW} onTap={onTap}>
    <span className="flex size-42 shrink-0 items-center justify-center rounded-full bg-accent text-on-accent">
      <GroupIcon className="size-22" />
    </span>
    <span>
      <span className="block text-15 font-bold">{EVERYBODY.displayName}</span>
      <span className="mt-3 block text-12 text-secondary">提醒全部群成员</span>
    </span>
  </Tappable>
);

interface MemberRowProps {
  screen: MemberPickerScreen;
  member: GroupMember;
  onTap: () => void;
}

const MemberRow = observer(({ screen: { people }, member, onTap }: MemberRowProps) => {
  const { userId, publicName, role } = member;
  const subtitle = subtitleOf(member);
  useEffect(() => people.show(userId), [people, userId]);
  return (
    <Tappable press="tint" className={ROW} onTap={onTap}>
      <InitialAvatar id={userId} name={publicName} url={memberPicture(member)} size={42} />
      <span className="min-w-0">
        <span className="flex items-center gap-6">
          <span className="line-clamp-2 text-15 font-bold wrap-anywhere">{publicName}</span>
          <GroupRoleBadge role={role} compact />
        </span>
        {subtitle && (
          <span className="mt-3 line-clamp-2 text-12 wrap-anywhere text-secondary">{subtitle}</span>
        )}
      </span>
    </Tappable>
  );
});

/** Distinguishes members with the same name. */
function subtitleOf({ userId }: GroupMember): string {
  const { remark, username } = socialRelations.findRelation(userId) ?? {};
  return remark || (username ? `ID ${username}` : '');
}

const memberPicker = page(() => MemberPickerSheet, 'sheet');

/** Lets the user choose a group member, for a mention or a gift. */
export const openMemberPicker = (params: MemberPickerParams) => push(memberPicker, params);

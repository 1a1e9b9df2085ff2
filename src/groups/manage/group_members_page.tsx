import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import { ServiceTagRow } from '@/games/service_marks';
import { serviceTags } from '@/people/service_tags';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SearchField } from '@/ui_kit/inputs/search_field';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import PeopleIcon from '~icons/ic/outline-group';
import NobodyIcon from '~icons/ic/round-search-off';
import { GroupRoleBadge } from '../group_marks';
import { isMuted, memberName, memberPicture } from '../group_members';
import { GroupMembersScreen } from './group_members_screen';

export const GroupMemberListPage: PageView<{ groupId: string }> = observer(({ groupId, close }) => {
  const screen = useScreen((scope) => new GroupMembersScreen(scope, groupId, close));
  const { members, shown, search } = screen;
  return (
    <PageFrame title={screen.title} className="flex flex-col">
      <div className="px-16 py-8">
        <SearchField value={search} onChange={screen.type} placeholder="搜索群成员" />
      </div>
      <div className="min-h-0 grow">
        <PullToRefreshList
          className="px-4 pb-[calc(env(safe-area-inset-bottom,0px)+16px)]"
          list={members}
          rows={shown}
          keyOf={({ userId }) => userId}
          loadingText="加载群成员"
          failureTitle="群成员加载失败"
          empty={
            search.trim() ? (
              <EmptyStateView icon={NobodyIcon} title="没有匹配的成员" />
            ) : (
              <EmptyStateView icon={PeopleIcon} title="暂无群成员" />
            )
          }
          row={(member) => <MemberRow screen={screen} member={member} />}
        />
      </div>
    </PageFrame>
  );
});

const MemberRow = observer(({ screen, member }: { screen: GroupMembersScreen; member: GroupMember }) => {
  const { userId, role } = member;
  const { people } = screen;
  useEffect(() => people.show(userId), [people, userId]);
  return (
    <ContactRow
      id={userId}
      name={memberName(member)}
      avatarUrl={memberPicture(member)}
      marks={
        <>
          <GroupRoleBadge role={role} />
          {isMuted(member) && (
            <span className="shrink-0 rounded-4 bg-danger/12 px-5 py-1 text-10 font-bold text-danger">
              禁言中
            </span>
          )}
          <ServiceTagRow compact serviceTypes={serviceTags.servicesOf(userId)} />
        </>
      }
      onTap={() => screen.open(member)}
    />
  );
});

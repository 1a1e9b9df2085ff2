import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { pages } from '@/app/navigation/pages';
import { ServiceTagRow } from '@/games/service_marks';
import { listedName } from '@/people/find_people';
import { presence } from '@/people/presence';
import { serviceTags } from '@/people/service_tags';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { ListSearchField } from '@/ui_kit/inputs/search_field';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { push } from '@/ui_kit/navigation';
import type { Icon } from '@/ui_kit/theme/icon';
import BlockIcon from '~icons/ic/round-block';
import CloseFriendIcon from '~icons/ic/round-favorite';
import PeopleIcon from '~icons/ic/round-people';
import SearchIcon from '~icons/ic/round-person-search';
import { showBlockedUserActions, showContactActions } from './contact_actions';
import type { ContactsScreen, ContactTab } from './contacts_screen';

const emptyTabs: Record<Exclude<ContactTab, 'groups'>, { icon: Icon; title: string }> = {
  mutual: { icon: PeopleIcon, title: '互相关注后会出现在这里' },
  close: { icon: CloseFriendIcon, title: '长按互关好友可设为密友' },
  blocked: { icon: BlockIcon, title: '黑名单是空的' },
};

interface PeopleListProps {
  screen: ContactsScreen;
}

export const PeopleList = observer(({ screen }: PeopleListProps) => {
  const { tab, people, foundPeople, scope, failure } = screen;
  if (tab === 'groups') return null;
  const Row = tab === 'blocked' ? BlockedRow : FriendRow;
  return (
    <PullToRefreshList
      rows={foundPeople}
      keyOf={({ imUserId }) => imUserId}
      row={(user) => <Row screen={screen} user={user} />}
      rowsClassName="px-4"
      className="pb-[calc(env(safe-area-inset-bottom,0px)+16px)]"
      onRefresh={screen.reloadPeople}
      onScroll={({ currentTarget }) => screen.scrolls(currentTarget.scrollTop)}
      isLoading={!people.length && scope.isBusy('people')}
      loadingText="加载联系人"
      failure={failure}
      empty={
        people.length ? (
          <EmptyStateView icon={SearchIcon} title="没有匹配的联系人" />
        ) : (
          <EmptyStateView {...emptyTabs[tab]} />
        )
      }
    >
      {people.length > 0 && (
        <ListSearchField value={screen.search} onChange={screen.type} placeholder="搜索昵称、备注或 ID" />
      )}
    </PullToRefreshList>
  );
});

interface RowProps extends PeopleListProps {
  user: UserProfile;
}

const openCard = (user: UserProfile) => push(pages.userCard, { userId: user.id, known: user });

const FriendRow = observer(({ screen, user }: RowProps) => {
  const { imUserId, username, avatar } = user;
  useEffect(() => screen.inSight.show(imUserId), [screen, imUserId]);
  return (
    <ContactRow
      id={imUserId}
      name={listedName(user)}
      avatarUrl={avatar}
      subtitle={username && `@${username}`}
      isOnline={presence.isOnline(imUserId)}
      presence={presence.presenceLabel(imUserId)}
      marks={<ServiceTagRow compact serviceTypes={serviceTags.servicesOf(imUserId)} />}
      onTap={() => openCard(user)}
      onHold={() => showContactActions(screen.scope, user)}
    />
  );
});

const BlockedRow = ({ screen, user }: RowProps) => (
  <ContactRow
    id={user.imUserId}
    name={userDisplayName(user)}
    avatarUrl={user.avatar}
    subtitle="已加入黑名单"
    onTap={() => openCard(user)}
    onHold={() => showBlockedUserActions(screen.scope, user)}
  />
);

import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { pages } from '@/app/navigation/pages';
import { isOperationRunning } from '@/core/values/keyed_operations';
import { listedName } from '@/people/find_people';
import { newFollowers } from '@/people/new_followers';
import { presence } from '@/people/presence';
import type { UserProfile } from '@/people/user_profile';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { countText } from '@/ui_kit/chips/badges';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { ListSearchField } from '@/ui_kit/inputs/search_field';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import PersonIcon from '~icons/ic/round-person';
import SearchIcon from '~icons/ic/round-person-search';
import { FollowsScreen, type FollowTab } from './follows_screen';

export const FollowsFansPage: PageView<{ tab?: FollowTab }> = observer(({ tab = 'fans' }) => {
  const screen = useScreen((scope) => new FollowsScreen(scope, tab));
  const unseen = newFollowers.unseen.size;
  const tabs: { value: FollowTab; label: string }[] = [
    { value: 'follows', label: '我的关注' },
    { value: 'fans', label: unseen ? `我的粉丝 ${countText(unseen)}` : '我的粉丝' },
  ];
  return (
    <PageFrame title="关注与粉丝" className="flex flex-col">
      <div className="relative z-1 px-16 pt-8 pb-5">
        <SegmentedTabs items={tabs} selectedValue={screen.tab} onSelected={screen.select} />
      </div>
      <div className="min-h-0 grow">
        <FollowList key={screen.tab} screen={screen} />
      </div>
    </PageFrame>
  );
});

interface FollowListProps {
  screen: FollowsScreen;
}

const FollowList = observer(({ screen }: FollowListProps) => {
  const { list, people, newCount, tab } = screen;
  const emptyTitle = tab === 'fans' ? '还没有粉丝' : '还没有关注任何人';
  return (
    <PullToRefreshList
      list={list}
      rows={people}
      row={(user, place) => (
        <>
          <FollowRow screen={screen} user={user} />
          {place === newCount - 1 && newCount < people.length && (
            <p className="px-16 pt-14 pb-6 text-11 font-semibold text-tertiary">
              以往关注 · {people.length - newCount}
            </p>
          )}
        </>
      )}
      rowsClassName="px-4"
      className="pb-[calc(env(safe-area-inset-bottom,0px)+30px)]"
      loadingText="加载用户列表"
      holdsPlace={screen.filter}
      endText={`共 ${people.length} 位联系人`}
      empty={
        screen.filter.trim() ? (
          <EmptyStateView icon={SearchIcon} title="没有找到相关用户" />
        ) : (
          <EmptyStateView icon={PersonIcon} title={emptyTitle} />
        )
      }
    >
      {list.rows.length > 0 && (
        <ListSearchField value={screen.filter} onChange={screen.type} placeholder="搜索昵称、备注或账号" />
      )}
    </PullToRefreshList>
  );
});

function followLabel({ mutual, following, followedBy }: UserProfile) {
  if (mutual) return '互相关注';
  if (following) return '已关注';
  return followedBy ? '回关' : '关注';
}

const FollowRow = observer(({ screen, user }: FollowListProps & { user: UserProfile }) => {
  const { id, imUserId, username, avatar, bio, following } = user;
  const isNew = screen.isNew(user);
  useEffect(() => screen.inSight.show(imUserId), [screen, imUserId]);
  return (
    <ContactRow
      id={imUserId}
      name={listedName(user)}
      avatarUrl={avatar}
      subtitle={[isNew && '新关注', bio || `@${username}`].filter(Boolean).join(' · ')}
      isOnline={presence.isOnline(imUserId)}
      presence={presence.presenceLabel(imUserId)}
      highlighted={isNew}
      trailing={
        <PillButton
          label={followLabel(user)}
          primary={!following}
          busy={isOperationRunning(`follow:${id}`)}
          onTap={() => screen.toggleFollow(user)}
        />
      }
      onTap={() => push(pages.userCard, { userId: id, known: user })}
    />
  );
});

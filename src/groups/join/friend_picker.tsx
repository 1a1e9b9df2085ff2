import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { ServiceTagRow } from '@/games/service_marks';
import { listedName } from '@/people/find_people';
import { serviceTags } from '@/people/service_tags';
import type { UserProfile } from '@/people/user_profile';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { ListSearchField } from '@/ui_kit/inputs/search_field';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import InviteIcon from '~icons/ic/outline-person-add-alt';
import ChosenIcon from '~icons/ic/round-check-circle';
import NotChosenIcon from '~icons/ic/round-radio-button-unchecked';
import type { FriendChoice } from './friend_choice';

interface MutualFriendPickerProps {
  choice: FriendChoice;
  /** Explains an empty list. */
  emptyHint: string;
  /** Members of the group are greyed out. */
  isMember?: (friend: UserProfile) => boolean;
  /** A text in place of the check mark. */
  statusOf?: (friend: UserProfile) => string | undefined;
  onTap?: (friend: UserProfile) => void;
  /** Shown above the search field; scrolls with the list. */
  children?: ReactNode;
}

export const MutualFriendPicker = observer(
  ({
    choice,
    emptyHint,
    isMember = () => false,
    statusOf = () => undefined,
    onTap = choice.toggle,
    children,
  }: MutualFriendPickerProps) => (
    <PullToRefreshList
      className="pb-[calc(env(safe-area-inset-bottom,0px)+16px)]"
      rowsClassName="px-4"
      rows={choice.shown}
      keyOf={({ imUserId }) => imUserId}
      onRefresh={choice.reload}
      isLoading={choice.isLoading}
      failure={choice.failure}
      loadingText="加载互关好友"
      empty={
        choice.search ? (
          <EmptyStateView compact icon={InviteIcon} title="没有匹配的好友" />
        ) : (
          <EmptyStateView compact icon={InviteIcon} title="还没有互关好友" description={emptyHint} />
        )
      }
      row={(friend) => (
        <FriendRow
          friend={friend}
          isChosen={choice.isChosen(friend)}
          isMember={isMember(friend)}
          status={statusOf(friend)}
          onTap={() => onTap(friend)}
        />
      )}
    >
      <DraftNotice draft={choice.draft} className="mx-16 mt-8" />
      {children}
      <ListSearchField value={choice.search} onChange={choice.type} placeholder="搜索互关好友" />
    </PullToRefreshList>
  ),
);

interface FriendRowProps {
  friend: UserProfile;
  isChosen: boolean;
  isMember: boolean;
  status: string | undefined;
  onTap: () => void;
}

const FriendRow = observer(({ friend, isChosen, isMember, status, onTap }: FriendRowProps) => {
  const { imUserId, username, avatar } = friend;
  const Tick = isChosen ? ChosenIcon : NotChosenIcon;
  return (
    <div className={isMember ? 'opacity-50' : ''}>
      <ContactRow
        id={imUserId}
        name={listedName(friend)}
        avatarUrl={avatar}
        subtitle={`@${username}`}
        marks={<ServiceTagRow compact showMark serviceTypes={serviceTags.servicesOf(imUserId)} />}
        trailing={
          status ? (
            <span className="text-12 text-secondary">{status}</span>
          ) : (
            <Tick
              role="img"
              aria-label={isChosen ? '已选择' : '未选择'}
              className={`size-22 ${isChosen ? 'text-accent' : 'text-tertiary'}`}
            />
          )
        }
        onTap={onTap}
      />
    </div>
  );
});

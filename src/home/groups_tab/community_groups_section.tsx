import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { pages } from '@/app/navigation/pages';
import { CommunityGroupRow, GameFilterBar, NoCommunityGroups } from '@/groups/join/community_group_row';
import type { CommunityGroupsScreen } from '@/groups/join/community_groups_screen';
import { ShowAllEntry } from '@/ui_kit/basics/action_buttons';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { keepHeight } from '@/ui_kit/lists/keep_height';
import { push } from '@/ui_kit/navigation';

/** The largest public groups of one game or of all. */
export const CommunityGroupsSection = observer(({ community }: { community: CommunityGroupsScreen }) => {
  const { games, gameId } = community;
  const listed = useRef<HTMLDivElement>(null);
  const choose = (game: string) => {
    if (listed.current) keepHeight(listed.current);
    community.choose(game);
  };
  return (
    <>
      <GameFilterBar games={games} selected={gameId} onSelected={choose} />
      <div ref={listed} className="px-16 pt-12">
        <ListedGroups community={community} />
      </div>
    </>
  );
});

const ListedGroups = observer(({ community }: { community: CommunityGroupsScreen }) => {
  const { rows, failure, isLoaded, isRefreshing, refresh } = community.groups;
  if (rows.length) {
    return (
      <>
        <ul className="flex flex-col gap-10">
          {rows.map((group) => (
            <li key={group.groupNo}>
              <CommunityGroupRow group={group} onTap={() => push(pages.communityGroup, { group })} />
            </li>
          ))}
        </ul>
        <MoreGroups community={community} />
      </>
    );
  }
  if (isRefreshing || (!isLoaded && !failure)) {
    return (
      <div className="flex justify-center py-18">
        <LoadingIndicator />
      </div>
    );
  }
  if (failure) {
    return (
      <div className="py-18">
        <RetryPill onRetry={refresh} />
      </div>
    );
  }
  return <NoCommunityGroups compact />;
});

const MoreGroups = observer(({ community }: { community: CommunityGroupsScreen }) => {
  const { rows, total } = community.groups;
  const open = async () => {
    await push(pages.communityGroups, { gameId: community.gameId });
    await community.load();
  };
  return (
    <ShowAllEntry
      label={total > rows.length ? `查看全部 ${total} 个社区群聊` : '查看全部社区群聊'}
      onTap={open}
    />
  );
});

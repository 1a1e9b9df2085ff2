import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { CommunityGroupRow, GameFilterBar, NoCommunityGroups } from './community_group_row';
import { CommunityGroupsScreen } from './community_groups_screen';

export const CommunityGroupListPage: PageView<{ gameId?: string }> = observer(({ gameId = '' }) => {
  const screen = useScreen((scope) => new CommunityGroupsScreen(scope, gameId));
  return (
    <PageFrame title="社区群聊" className="flex flex-col">
      <div className="pt-8 pb-10">
        <GameFilterBar games={screen.games} selected={screen.gameId} onSelected={screen.choose} />
      </div>
      <div className="min-h-0 grow">
        <PullToRefreshList
          className="px-16 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
          gap={10}
          list={screen.groups}
          onRefresh={screen.load}
          loadingText="加载社区群聊"
          failureTitle="社区群聊加载失败"
          endText="没有更多了"
          empty={<NoCommunityGroups />}
          row={(group) => (
            <CommunityGroupRow group={group} onTap={() => push(pages.communityGroup, { group })} />
          )}
        />
      </div>
    </PageFrame>
  );
});

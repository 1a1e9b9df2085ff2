import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { ProviderRankBoard } from './provider_rank_board';
import { ProviderRanking } from './provider_ranking';

export const ProviderRankPage: PageView = () => {
  const ranking = useScreen((scope) => new ProviderRanking(scope, 50));
  return (
    <PageFrame title="大神排行榜">
      <PullToRefreshList
        rows={[ranking]}
        row={() => <ProviderRankBoard ranking={ranking} />}
        onRefresh={ranking.reload}
        foot={<div className="h-[calc(env(safe-area-inset-bottom,0px)+24px)] shrink-0" />}
      >
        <p className="px-16 pt-8 pb-12 text-11 leading-[1.4] text-secondary">
          统计口径：接单榜按完成单数，评分榜按平均分；数据来自平台成单与评价，不含刷单
        </p>
      </PullToRefreshList>
    </PageFrame>
  );
};

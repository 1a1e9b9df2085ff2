import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { pages } from '@/app/navigation/pages';
import { buildLoadFailureView, EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { keepHeight } from '@/ui_kit/lists/keep_height';
import { StaggeredEntrance } from '@/ui_kit/motion/entrance';
import { push } from '@/ui_kit/navigation';
import RankingIcon from '~icons/ic/round-leaderboard';
import OrdersIcon from '~icons/ic/round-receipt-long';
import RatingIcon from '~icons/ic/round-star';
import {
  type ProviderRankEntry,
  type ProviderRankMetric,
  type ProviderRankPeriod,
  rankMetrics,
  rankPeriods,
} from '../public_provider';
import type { ProviderRanking } from './provider_ranking';
import { RankPodium } from './rank_podium';
import { RankRow } from './rank_row';

interface ProviderRankBoardProps {
  ranking: ProviderRanking;
  /** Shown below the last row. */
  foot?: ReactNode;
}

/** The ranking, with the first three on a podium. The page owns the data. */
export const ProviderRankBoard = observer(({ ranking, foot }: ProviderRankBoardProps) => (
  <div onClickCapture={({ currentTarget }) => keepHeight(currentTarget)}>
    <RankBoardTabs ranking={ranking} />
    <RankEntries ranking={ranking} />
    {foot}
    <hr className="mt-2" />
  </div>
));

const RankEntries = observer(({ ranking }: { ranking: ProviderRanking }) => {
  const { entries, isLoading } = ranking;
  if (isLoading) {
    return (
      <div className="flex justify-center py-18">
        <LoadingIndicator />
      </div>
    );
  }
  if (!entries.length) return <RankEmptyView ranking={ranking} />;
  const onPodium = entries.length < 3 ? 0 : 3;
  return (
    <>
      {onPodium > 0 && <RankPodium entries={entries.slice(0, onPodium)} onOpen={openRankedProvider} />}
      {entries.slice(onPodium).map((entry, index) => {
        const row = <RankRow key={index} entry={entry} onTap={() => openRankedProvider(entry)} />;
        if (index >= RISING_ROWS) return row;
        return (
          <StaggeredEntrance key={index} delay={70 * index}>
            {row}
          </StaggeredEntrance>
        );
      })}
    </>
  );
});

const RISING_ROWS = 4;

function openRankedProvider({ publicUserId }: ProviderRankEntry) {
  if (publicUserId) void push(pages.providerPage, { publicUserId });
}

const metricIcons = { orders: OrdersIcon, rating: RatingIcon };
const metricTabs = (Object.keys(rankMetrics) as ProviderRankMetric[]).map((value) => ({
  value,
  label: rankMetrics[value],
  icon: metricIcons[value],
}));

const RankBoardTabs = observer(({ ranking }: { ranking: ProviderRanking }) => (
  <div className="px-16 pb-6">
    <SegmentedTabs
      items={metricTabs}
      selectedValue={ranking.metric}
      onSelected={ranking.showMetric}
      trailing={<RankPeriodChips period={ranking.period} onChanged={ranking.showPeriod} />}
    />
  </div>
));

interface RankPeriodChipsProps {
  period: ProviderRankPeriod;
  onChanged: (period: ProviderRankPeriod) => void;
}

const RankPeriodChips = ({ period, onChanged }: RankPeriodChipsProps) => (
  <div className="ml-4 flex shrink-0 rounded-full bg-accent-tint p-2">
    {(Object.keys(rankPeriods) as ProviderRankPeriod[]).map((value) => {
      const isSelected = value === period;
      return (
        <Tappable
          key={value}
          aria-pressed={isSelected}
          onTap={() => onChanged(value)}
          quiet={isSelected}
          className={`relative rounded-full px-8 py-5 text-11 after:absolute after:inset-x-0 after:-inset-y-10 ${
            isSelected
              ? 'bg-surface font-bold text-primary dark:bg-accent dark:text-on-accent'
              : 'font-medium text-secondary'
          }`}
        >
          {rankPeriods[value].label}
        </Tappable>
      );
    })}
  </div>
);

const RankEmptyView = observer(({ ranking }: { ranking: ProviderRanking }) =>
  ranking.failure ? (
    buildLoadFailureView({
      compact: true,
      title: '榜单加载失败',
      message: ranking.failure,
      onRetry: ranking.reload,
    })
  ) : (
    <EmptyStateView
      compact
      icon={RankingIcon}
      title={`${rankPeriods[ranking.period].caption}还没有榜单数据`}
    />
  ),
);

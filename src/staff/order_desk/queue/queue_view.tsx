import { observer } from 'mobx-react-lite';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { useStartOfRows } from '@/ui_kit/lists/start_of_rows';
import { useScreen } from '@/ui_kit/screen_model';
import DoneIcon from '~icons/ic/round-assignment-turned-in';
import { Pager } from '../../components/pager';
import { QUEUE_PAGE_SIZE } from '../order_desk_api';
import { QueueOrderCard } from './queue_order_card';
import { QueueScreen, queueFilters } from './queue_screen';
import { QueueSummaryCard } from './queue_summary_card';

export const StaffOrderQueueView = observer(() => {
  const screen = useScreen((scope) => new QueueScreen(scope));
  const { list, summary, status } = screen;
  const shownRows = `${status} ${list.shownPage}`;
  const { scroller, bar } = useStartOfRows(shownRows);
  return (
    <PullToRefreshList
      ref={scroller}
      holdsPlace={shownRows}
      rows={list.rows}
      onRefresh={screen.refresh}
      refreshingText="正在刷新订单"
      isLoading={list.isLoading}
      loadingText="正在加载待办订单"
      failure={list.failure}
      failureTitle="无法进入订单工作台"
      gap={10}
      className="pb-24"
      rowsClassName="px-16"
      row={(order) => (
        <QueueOrderCard
          order={order}
          busy={screen.isBusyWith(order)}
          onOpen={() => screen.open(order)}
          onAction={(action) => screen.act(order, action)}
        />
      )}
      empty={<NothingToDo isFiltered={status !== ''} />}
      foot={list.total > QUEUE_PAGE_SIZE && <Pager list={list} />}
    >
      <div className="px-16 pt-4 pb-10">
        <QueueSummaryCard summary={summary} />
      </div>
      <div ref={bar} className="sticky top-0 z-1 flex min-h-50 flex-col justify-center bg-page-background">
        <ChipSelector
          options={queueFilters}
          selected={status}
          onSelected={screen.chooseStatus}
          className="px-16"
        />
      </div>
    </PullToRefreshList>
  );
});

const NothingToDo = ({ isFiltered }: { isFiltered: boolean }) =>
  isFiltered ? (
    <EmptyStateView icon={DoneIcon} title="这一栏没有订单" description="换个筛选看看" />
  ) : (
    <EmptyStateView
      icon={DoneIcon}
      title="暂时没有需要跟进的订单"
      description="买家下单后会出现在这里，也可以切到「录单」代客下单"
    />
  );

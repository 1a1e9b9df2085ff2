import { observer } from 'mobx-react-lite';
import type { ReactElement, ReactNode } from 'react';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PagedList } from '@/ui_kit/screen_model';
import EmptyIcon from '~icons/ic/round-receipt-long';

interface WalletPagedListProps<Row> {
  title: string;
  emptyText: string;
  list: PagedList<Row>;
  row: (row: Row) => ReactNode;
  /** Shown above the rows, and scrolls with them. */
  children?: ReactNode;
}

/** A page with one of the wallet's long lists. */
export const WalletPagedList = observer(function WalletPagedList<Row>({
  title,
  emptyText,
  list,
  row,
  children,
}: WalletPagedListProps<Row>) {
  return (
    <PageFrame title={title}>
      <PullToRefreshList
        list={list}
        row={row}
        gap={10}
        rowsClassName="px-16 pt-12"
        className="pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
        loadingText="加载中"
        failureTitle="记录加载失败"
        empty={<EmptyStateView icon={EmptyIcon} title={emptyText} />}
      >
        {children}
      </PullToRefreshList>
    </PageFrame>
  );
}) as <Row>(props: WalletPagedListProps<Row>) => ReactElement;

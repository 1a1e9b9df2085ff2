import { observer } from 'mobx-react-lite';
import type { ReactElement, ReactNode } from 'react';
import { Pager } from '@/staff/components/pager';
import { SearchField } from '@/ui_kit/inputs/search_field';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { useStartOfRows } from '@/ui_kit/lists/start_of_rows';
import type { SearchedList } from './searched_list';

interface SearchedListViewProps<Row> {
  people: SearchedList<Row>;
  row: (row: Row) => ReactNode;
  loadingText: string;
  failureTitle: string;
  empty: ReactNode;
  /** Shown beside the field. */
  filter?: ReactNode;
}

export const SearchedListView = observer(function SearchedListView<Row>({
  people,
  filter,
  ...texts
}: SearchedListViewProps<Row>) {
  const { list, typedId } = people;
  const { scroller } = useStartOfRows(list.shownPage);
  return (
    <div className="flex h-full flex-col">
      <div className="flex shrink-0 gap-9 px-16 pt-8 pb-10">
        <div className="min-w-0 grow">
          <SearchField
            value={typedId}
            onChange={people.type}
            onSubmit={people.search}
            placeholder="搜索大神 ID"
          />
        </div>
        {filter}
      </div>
      <div className="min-h-0 grow">
        <PullToRefreshList
          {...texts}
          ref={scroller}
          rows={list.rows}
          onRefresh={() => list.open(1)}
          isLoading={list.isLoading}
          failure={list.failure}
          gap={10}
          foot={list.rows.length > 0 && <Pager list={list} />}
          className="px-16 pt-4"
        />
      </div>
    </div>
  );
}) as <Row>(props: SearchedListViewProps<Row>) => ReactElement;

import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PagerList } from './pager_list';

/** The page navigation below the rows. */
export const Pager = observer(function Pager<Row>({ list }: { list: PagerList<Row> }) {
  const { page, pageCount } = list;
  return (
    <nav className="flex items-center justify-center gap-14 pt-14 pb-24 text-12">
      <PagerButton label="上一页" onTap={page > 1 ? () => list.open(page - 1) : undefined} />
      <span className="text-secondary tabular-nums">
        {page} / {pageCount}
      </span>
      <PagerButton label="下一页" onTap={page < pageCount ? () => list.open(page + 1) : undefined} />
    </nav>
  );
});

const PagerButton = ({ label, onTap }: { label: string; onTap?: () => void }) => (
  <Tappable
    onTap={onTap}
    className="tap min-h-40 rounded-[13px] border bg-surface px-16 text-13 font-bold text-secondary disabled:opacity-50"
  >
    {label}
  </Tappable>
);

import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import DropDownIcon from '~icons/ic/round-arrow-drop-down';
import RangeIcon from '~icons/ic/round-calendar-month';
import TypeIcon from '~icons/ic/round-filter-list';
import { WalletPagedList } from '../components/wallet_paged_list';
import { logRanges, logTypeLabel } from './log_filter';
import { WalletLogRow } from './wallet_log_row';
import { WalletLogsScreen } from './wallet_logs_screen';

export const WalletLogsPage: PageView<{ isProvider: boolean }> = observer(({ isProvider }) => {
  const screen = useScreen((scope) => new WalletLogsScreen(scope, isProvider));
  return (
    <WalletPagedList
      title="钱包流水"
      emptyText="暂无钱包流水"
      list={screen.list}
      row={(log) => <WalletLogRow log={log} />}
    >
      <div className="grid grid-cols-2 gap-9 px-16 pt-10">
        <FilterBox icon={RangeIcon} label={logRanges[screen.range]} onTap={screen.pickRange} />
        <FilterBox icon={TypeIcon} label={logTypeLabel(screen.type)} onTap={screen.pickType} />
      </div>
    </WalletPagedList>
  );
});

const FilterBox = ({ icon: Drawing, label, onTap }: { icon: Icon; label: string; onTap: () => void }) => (
  <Tappable
    onTap={onTap}
    className="tap flex min-h-42 min-w-0 items-center gap-8 rounded-14 border bg-surface px-12 text-start text-[min(0.75rem,4.5vw)] font-bold"
  >
    <Drawing className="size-17 shrink-0 text-accent" />
    <span className="min-w-0 flex-1 truncate">{label}</span>
    <DropDownIcon className="size-18 shrink-0 text-tertiary" />
  </Tappable>
);

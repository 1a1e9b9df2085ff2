import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { GoldBeanAmount } from '@/ui_kit/money';
import type { PageView } from '@/ui_kit/navigation';
import { PagedList, useScreen } from '@/ui_kit/screen_model';
import RecordsIcon from '~icons/ic/round-receipt-long';
import { fetchPremiumIdPurchases, type PremiumIdPurchase } from './premium_id_api';

export const PremiumIdRecordsPage: PageView = observer(() => {
  const { list } = useScreen((scope) => {
    const list = new PagedList(scope, fetchPremiumIdPurchases, ({ id }) => id);
    return { list, load: list.refresh };
  });
  return (
    <PageFrame title="购买记录">
      <PullToRefreshList
        list={list}
        row={(purchase) => <PurchaseRow purchase={purchase} />}
        gap={10}
        rowsClassName="px-16 pt-12"
        className="pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
        loadingText="加载购买记录"
        empty={
          <EmptyStateView icon={RecordsIcon} title="暂无购买记录" description="购买的靓号会记录在这里" />
        }
      />
    </PageFrame>
  );
});

const PurchaseRow = ({ purchase }: { purchase: PremiumIdPurchase }) => {
  const { username, premiumLevel, oldUsername, price, purchaseTime } = purchase;
  return (
    <article className="flex items-center justify-between gap-12 rounded-16 border bg-surface p-14">
      <div className="min-w-0">
        <PrettyIdBadge prettyId={username} isPretty level={premiumLevel} />
        <p className="mt-8 truncate text-12 text-secondary">
          {oldUsername ? `由 ${oldUsername} 更换` : '首次购买'}
        </p>
      </div>
      <div className="flex shrink-0 flex-col items-end">
        <GoldBeanAmount amount={price} className="text-15 font-black" />
        <p className="mt-6 text-11 text-secondary tabular-nums">{formatDateTime(purchaseTime, '--')}</p>
      </div>
    </article>
  );
};

import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import OrdersIcon from '~icons/ic/round-receipt-long';
import HallIcon from '~icons/ic/round-storefront';
import { badgeCatalogue } from '../../badges/badge_catalogue';
import { BadgeWall } from '../../badges/pages/badge_wall';
import { providerCentreStore } from '../provider_centre_store';
import type { ProviderOperationsProfile } from '../provider_record';
import { AcceptStatusSwitch } from './accept_status_switch';
import { centreFigures } from './centre_figures';
import { CentreHeader } from './centre_header';
import { CentreNotice } from './centre_notice';
import { ContractRows, HomePageRows } from './centre_rows';
import { OrderRegionsCard } from './order_regions_card';
import { PackageSection } from './package_section';
import { ProviderCentreScreen } from './provider_centre_screen';
import { EntryCard, OrderCounts } from './work_entries';

export const ProviderCentrePage: PageView = observer(() => {
  const screen = useScreen((scope) => new ProviderCentreScreen(scope));
  const { data } = screen;
  const publicUserId = data?.profile?.publicUserId;
  return (
    <PageFrame
      glow
      title="大神中心"
      actionLabel={publicUserId ? '预览主页' : undefined}
      onAction={() => screen.visit(push(pages.providerPage, { publicUserId: publicUserId! }))}
    >
      <PullToRefreshList
        rows={data ? [data] : []}
        row={(shown) => <Centre screen={screen} data={shown} />}
        onRefresh={screen.refresh}
        isLoading={!data && providerCentreStore.loading}
        loadingText="正在加载运营资料"
        failureTitle="运营资料暂时不可用"
        failure={screen.failure ?? ''}
        className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]"
      />
    </PageFrame>
  );
});

interface CentreProps {
  screen: ProviderCentreScreen;
  data: ProviderOperationsProfile;
}

const Centre = observer(({ screen, data }: CentreProps) => {
  const { scope, access } = screen;
  const { profile } = data;
  return (
    <div className="flex flex-col gap-12">
      <CentreHeader
        data={data}
        onTask={access.editable ? ({ key }) => screen.editHomePage(key) : undefined}
      />
      <CentreNotice data={data} onOpenContracts={screen.openContracts} onApply={screen.addDirections} />
      {profile && (
        <AcceptStatusSwitch
          status={profile.acceptStatus}
          orderFull={profile.orderFull}
          busy={scope.isBusy('acceptStatus')}
          onChange={access.locked ? undefined : screen.setAcceptStatus}
        />
      )}
      <OrderCounts counts={centreFigures.orderCounts} onOpen={screen.openOrders} />
      <div className="flex gap-10">
        <EntryCard
          icon={HallIcon}
          color="var(--background-color-accent)"
          title="接单大厅"
          subtitle="公开抢单，先到先得"
          onTap={() => screen.visit(push(pages.orderHall))}
        />
        <EntryCard
          icon={OrdersIcon}
          color="var(--color-companion)"
          title="服务订单"
          subtitle="接单、履约、交结果"
          onTap={() => screen.openOrders()}
        />
      </div>
      <BadgeWall
        badges={badgeCatalogue.badges}
        badgesFailed={scope.failure('badges') !== undefined}
        onRetry={screen.loadBadges}
        onOpenAll={() => screen.visit(push(pages.badgeCentre))}
        onOpenBadge={(badge) => screen.visit(push(pages.badgeDetail, { badge }))}
      />
      <OrderRegionsCard selling={screen.selling} />
      <PackageSection selling={screen.selling} />
      <HomePageRows screen={screen} />
      <ContractRows screen={screen} />
    </div>
  );
});

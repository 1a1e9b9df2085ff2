import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { accountCopy } from '@/core/storage/device_copy';
import { zoneOptions } from '@/games/game_catalogue';
import { ServiceTagRow } from '@/games/service_marks';
import { groupPackages, type PackageGroup } from '@/orders/package_groups';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { ToggleSwitch } from '@/ui_kit/basics/toggle_switch';
import { RegionFilterBar } from '@/ui_kit/chips/filter_chips';
import EmptyIcon from '~icons/ic/outline-inventory-2';
import { centreCard } from '../centre_card';
import { providerCentreStore } from '../provider_centre_store';
import type { ProviderPackage, ServiceAuthorization } from '../provider_record';
import { isOnSale, zoneOptionsOf } from '../provider_rules';
import { PackageRow } from './package_row';
import type { Selling } from './selling';

const detailCopy = accountCopy('providerCenterPackageShowDetail', (stored) => stored === true);

const onSaleCount = (packages: readonly ProviderPackage[]) =>
  `${packages.filter(isOnSale).length} / ${packages.length}`;

/** All packages of the provider. */
export const PackageSection = observer(({ selling }: { selling: Selling }) => {
  const [showsDetail, setShowsDetail] = useState(() => detailCopy.read() ?? false);
  const { packages = [], authorizations = [] } = providerCentreStore.data ?? {};
  const toggleDetail = () => {
    setShowsDetail(!showsDetail);
    detailCopy.keep(!showsDetail);
  };
  return (
    <section className={`px-16 pt-14 pb-8 ${centreCard}`}>
      <header className="flex min-h-28 flex-wrap items-center gap-x-8 gap-y-4">
        <h2 className="shrink-0 text-15 font-black">服务套餐</h2>
        <span className="text-11 font-bold whitespace-nowrap text-tertiary tabular-nums">
          已上架 {onSaleCount(packages)}
        </span>
        {packages.length > 0 && (
          <span className="ms-auto flex shrink-0 items-center gap-6 text-11 font-bold text-secondary">
            展示详情
            <ToggleSwitch label="展示详情" value={showsDetail} onTap={toggleDetail} />
          </span>
        )}
      </header>
      <p className="mt-4 mb-6 text-11 leading-[1.4] text-tertiary">
        等级内的套餐默认全部上架，升级后新解锁的也会自动上架；不想接的关掉即可，买家看不到，大厅也不再推送
      </p>
      {packages.length ? (
        [...new Set(packages.map(({ authorizationId }) => authorizationId))].map((id) => (
          <DirectionPackages
            key={id}
            selling={selling}
            authorization={authorizations.find((one) => one.id === id)}
            packages={packages.filter(({ authorizationId }) => authorizationId === id)}
            showsDetail={showsDetail}
          />
        ))
      ) : (
        <EmptyStateView compact icon={EmptyIcon} title="暂无可上架的套餐" />
      )}
    </section>
  );
});

interface DirectionPackagesProps {
  selling: Selling;
  authorization: ServiceAuthorization | undefined;
  packages: readonly ProviderPackage[];
  showsDetail: boolean;
}

/** The packages of a direction, optionally filtered by region. */
const DirectionPackages = observer(
  ({ selling, authorization, packages, showsDetail }: DirectionPackagesProps) => {
    const [zoneId, setZoneId] = useState<string>();
    const zones = authorization ? zoneOptionsOf(authorization) : [];
    const chosen = zones.find(({ id }) => id === zoneId);
    const shown = chosen ? packages.filter(({ zoneIds }) => zoneIds.includes(chosen.id)) : packages;
    return (
      <div className="not-last:mb-10 not-last:border-b not-last:pb-10">
        {authorization && zones.length > 0 && (
          <div className="mt-12 flex flex-col gap-6">
            <p className="flex items-center gap-6 text-11 font-bold text-tertiary">
              <ServiceTagRow serviceTypes={[authorization.serviceType]} />
              <span className="truncate">{authorization.gameName || '未知游戏'} · 按区服查看</span>
            </p>
            <RegionFilterBar
              regions={zoneOptions(zones)}
              selectedRegion={zoneId}
              onSelected={setZoneId}
              className="-mx-16 px-16"
            />
          </div>
        )}
        {!shown.length && <p className="py-12 text-12 text-tertiary">这个区服下还没有能卖的套餐</p>}
        {groupPackages(shown).map((group) => (
          <section key={group.key}>
            <GroupHeader authorization={authorization} group={group} />
            <ul className="divide-y">
              {group.offers.map((offer) => (
                <PackageRow
                  key={offer.id}
                  offer={offer}
                  authorization={authorization}
                  zones={zones}
                  showsDetail={showsDetail}
                  isOn={selling.isOn(offer)}
                  saving={selling.isListing(offer)}
                  onToggle={() => selling.toggleListing(offer)}
                />
              ))}
            </ul>
          </section>
        ))}
      </div>
    );
  },
);

interface GroupHeaderProps {
  authorization: ServiceAuthorization | undefined;
  group: PackageGroup<ProviderPackage>;
}

const GroupHeader = ({ authorization, group: { label, offers } }: GroupHeaderProps) => (
  <h3 className="flex items-center gap-6 pt-12 pb-2 text-12 font-extrabold text-secondary">
    <span className="h-12 w-3 shrink-0 rounded-full bg-brand-gradient" />
    {authorization && <ServiceTagRow serviceTypes={[authorization.serviceType]} />}
    <span className="min-w-0 grow truncate">
      {[authorization?.gameName, label].filter(Boolean).join(' · ')}
    </span>
    <span className="text-11 font-bold text-tertiary tabular-nums">{onSaleCount(offers)}</span>
  </h3>
);

import { observer } from 'mobx-react-lite';
import { ServiceTagRow } from '@/games/service_marks';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { centreCard } from '../centre_card';
import { providerCentreStore } from '../provider_centre_store';
import type { ServiceAuthorization } from '../provider_record';
import { centreAccess, liveAuthorizations, servedZonesOf, zoneOptionsOf } from '../provider_rules';
import type { Selling } from './selling';

/** The regions of each direction. */
export const OrderRegionsCard = observer(({ selling }: { selling: Selling }) => {
  const { data } = providerCentreStore;
  const { locked } = centreAccess(data);
  const served = liveAuthorizations(data?.authorizations ?? []).filter(
    (authorization) => zoneOptionsOf(authorization).length,
  );
  if (!served.length) return null;
  return (
    <section className={`px-16 pt-14 pb-8 ${centreCard}`}>
      <h2 className="text-15 font-black">接单区服</h2>
      <p className="mt-4 text-11 leading-[1.4] text-secondary">
        只会收到勾选区服的订单，套餐也只在这些区服展示
      </p>
      <ul className="divide-y">
        {served.map((authorization) => (
          <RegionRow
            key={authorization.id}
            authorization={authorization}
            saving={selling.isSavingRegions(authorization)}
            onEdit={locked ? undefined : () => selling.editRegions(authorization)}
          />
        ))}
      </ul>
    </section>
  );
});

interface RegionRowProps {
  authorization: ServiceAuthorization;
  saving: boolean;
  onEdit?: () => void;
}

function RegionRow({ authorization, saving, onEdit }: RegionRowProps) {
  const { gameName, serviceType } = authorization;
  const zones = servedZonesOf(authorization);
  const canEdit = onEdit && !saving;
  return (
    <li className="py-12">
      <div className="flex items-center gap-6">
        <ServiceTagRow serviceTypes={[serviceType]} />
        <h3 className="min-w-0 grow truncate text-13 font-extrabold">{gameName || '未知游戏'}</h3>
        <Tappable
          label={saving ? '保存中…' : `修改${gameName}的接单区服`}
          disabled={!canEdit}
          onTap={onEdit}
          className={`tap flex shrink-0 items-center ps-4 text-12 font-extrabold text-accent ${canEdit ? '' : 'opacity-45'}`}
        >
          {saving ? '保存中…' : '修改'}
          <ChevronIcon className="size-16" />
        </Tappable>
      </div>
      {zones.length ? (
        <ul className="mt-8 flex flex-wrap gap-6">
          {zones.map(({ id, name }) => (
            <li
              key={id}
              className="max-w-full truncate rounded-full bg-accent-tint px-10 py-4 text-[0.71875rem] font-bold text-secondary"
            >
              {name}
            </li>
          ))}
        </ul>
      ) : (
        <p className="mt-8 text-11 font-bold text-tone tone-warning">还没勾选区服，接不到这个方向的订单</p>
      )}
    </li>
  );
}

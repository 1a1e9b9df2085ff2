import type { GameZone } from '@/games/game_catalogue';
import { ServiceTypeIcon } from '@/games/service_marks';
import { ToggleSwitch } from '@/ui_kit/basics/toggle_switch';
import { TagWrap } from '@/ui_kit/chips/filter_chips';
import { GoldBeanAmount } from '@/ui_kit/money';
import type { ProviderPackage, ServiceAuthorization } from '../provider_record';
import { vipLabelOf, waitsForLevel } from '../provider_rules';

interface PackageRowProps {
  offer: ProviderPackage;
  authorization: ServiceAuthorization | undefined;
  /** The regions of the game, if any. */
  zones: readonly GameZone[];
  showsDetail: boolean;
  isOn: boolean;
  saving: boolean;
  onToggle: () => void;
}

/** A package with a switch for putting it on sale. */
export function PackageRow({
  offer,
  authorization,
  zones,
  showsDetail,
  isOn,
  saving,
  onToggle,
}: PackageRowProps) {
  const { packageName, minVipLevel, serviceSpec, zoneIds, price } = offer;
  const detail = [authorization?.gameName, serviceSpec].filter(Boolean).join(' · ');
  const zoneNames = zoneIds.flatMap((id) => zones.find((zone) => zone.id === id)?.name ?? []);
  return (
    <li className="py-10">
      <div className="flex flex-wrap items-center justify-end gap-x-10 gap-y-6">
        <ServiceTypeIcon serviceType={authorization?.serviceType ?? 'COACHING'} size={36} />
        <div className="min-w-0 grow basis-[6rem]">
          <p className="flex flex-wrap items-center gap-x-6 text-14 leading-[1.35] font-extrabold">
            <span className="min-w-0 wrap-anywhere">{packageName}</span>
            {minVipLevel > 0 && <LevelTag label={vipLabelOf(offer)} />}
          </p>
          {showsDetail && detail && <p className="mt-2 text-11 leading-[1.4] text-tertiary">{detail}</p>}
        </div>
        <div className="flex shrink-0 items-center gap-10">
          <div className="flex flex-col items-end gap-3">
            <GoldBeanAmount amount={price} iconSize={16} className="text-15 font-black text-accent" />
            <ListingState offer={offer} />
          </div>
          <ToggleSwitch label={`上架${packageName}`} value={isOn} busy={saving} onTap={onToggle} />
        </div>
      </div>
      <div className="mt-6 ps-46 empty:hidden">
        <TagWrap tags={zoneNames} />
        {zones.length > 0 && !zoneIds.length && (
          <p className="text-11 leading-[1.4] font-bold text-tone tone-warning">
            你没勾选这个套餐适用的区服，买家看不到
          </p>
        )}
      </div>
    </li>
  );
}

const LevelTag = ({ label }: { label: string }) => (
  <span className="shrink-0 rounded-4 bg-warning/14 px-5 py-1 text-10 leading-[1.4] font-black whitespace-nowrap text-tone tone-warning">
    {label}
  </span>
);

function ListingState({ offer }: { offer: ProviderPackage }) {
  const className = 'text-10 font-extrabold';
  if (waitsForLevel(offer)) {
    return (
      <span className={`max-w-84 text-end text-balance text-tone tone-warning ${className}`}>
        升级{vipLabelOf(offer)}后自动上架
      </span>
    );
  }
  if (offer.listed) return <span className={`text-tone tone-success ${className}`}>已上架</span>;
  return <span className={`text-tertiary ${className}`}>已关闭</span>;
}

/*
 * Narrows a provider's packages step by step and lists the remaining ones for ordering. The
 * component holds no selection itself: each tap reports a new choice through `onChoose`, and
 * everything shown is derived from the `choice` that comes back as a prop. `narrowPackages` turns
 * that choice into effective values, so an outdated game or group falls back to the first one.
 */
import { observer } from 'mobx-react-lite';
import { zoneOptions } from '@/games/game_catalogue';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import { OptionChipGroup } from '@/ui_kit/chips/filter_chips';
import { PackageCard } from '../package_card';
import type { PublicPackage } from '../public_provider';
import { gameName, narrowPackages, type PackageChoice } from './package_choice';

interface PackageChooserProps {
  packages: readonly PublicPackage[];
  /** The colour of the selected region. */
  accentColor: string;
  choice: PackageChoice;
  /**
   * Gets a complete choice, not a change to merge, which is why the group chips spread the current
   * one.
   */
  onChoose: (choice: PackageChoice) => void;
  /**
   * `zoneId` is the effective region, which may be preselected rather than tapped. It is undefined
   * if the game's packages offer no regions.
   */
  onOrder: (offer: PublicPackage, zoneId: string | undefined) => void;
}

/** Lets the buyer choose game, region, group and package. */
export const PackageChooser = observer(
  ({ packages, accentColor, choice, onChoose, onOrder }: PackageChooserProps) => {
    const { gameIds, gameId, zones, zoneId, groups, group } = narrowPackages(packages, choice);
    // Tapping another game drops the region and the group, as both belong to the old game; tapping
    // the current game keeps the region. A new region drops the group, since its packages may be
    // grouped differently. `group!` holds because `narrowPackages` picks the first group whenever
    // there is one.
    return (
      <div className="flex flex-col gap-12">
        {gameIds.length > 1 ? (
          <ChipSelector
            options={gameIds.map((id) => ({ value: id, label: gameName(id) }))}
            selected={gameId!}
            onSelected={(id) => onChoose({ gameId: id, zoneId: id === gameId ? zoneId : undefined })}
            className="-mx-14 px-14"
          />
        ) : (
          <h3 className="text-14 font-bold">{gameName(gameId!)}</h3>
        )}
        {zones.length > 0 && (
          <div>
            <p className="mb-8 text-[0.71875rem] text-secondary">选择你的区服</p>
            <OptionChipGroup
              options={zoneOptions(zones)}
              selectedValue={zoneId}
              selectedColor={accentColor}
              onSelected={(id) => onChoose({ gameId, zoneId: id })}
            />
          </div>
        )}
        {!group && (
          <p className="text-12 text-secondary">
            {zoneId ? '这个区服暂无可下单的套餐' : '先选择区服，再选适用的套餐'}
          </p>
        )}
        {groups.length > 1 && (
          <ChipSelector
            compact
            options={groups.map(({ key, label, offers }) => ({
              value: key,
              label,
              detail: String(offers.length),
            }))}
            selected={group!.key}
            onSelected={(groupKey) => onChoose({ ...choice, groupKey })}
            className="-mx-14 px-14"
          />
        )}
        {group && (
          <ul className="flex flex-col gap-10">
            {group.offers.map((offer) => (
              <li key={`${offer.authorizationId}:${offer.packageTemplateId}`}>
                <PackageCard offer={offer} onTap={() => onOrder(offer, zoneId)} />
              </li>
            ))}
          </ul>
        )}
      </div>
    );
  },
);

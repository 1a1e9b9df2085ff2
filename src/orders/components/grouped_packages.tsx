import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import type { PackageGroup } from '../package_groups';
import type { PackageTemplate } from '../package_template';
import { TemplateOptionRow } from './template_option_row';

type Option = Pick<PackageTemplate, 'id' | 'packageName' | 'price'>;

interface GroupedPackagesProps<Row extends Option> {
  groups: readonly PackageGroup<Row>[];
  /** The one whose packages are in sight. */
  group: PackageGroup<Row>;
  chosen: Row | undefined;
  /** A CSS colour. */
  accent: string;
  /** Says more about a package than its name. */
  summaryOf?: (offer: Row) => string;
  /** For those who earn; buyers see beans. */
  inYuan?: boolean;
  onGroup: (key: string) => void;
  onChosen: (packageId: string) => void;
}

/** Packages of which one can be chosen, group by group. */
export const GroupedPackages = <Row extends Option>({
  groups,
  group,
  chosen,
  accent,
  summaryOf,
  inYuan,
  onGroup,
  onChosen,
}: GroupedPackagesProps<Row>) => (
  <>
    {groups.length > 1 && (
      <ChipSelector
        options={groups.map(({ key, label, offers }) => ({
          value: key,
          label,
          detail: String(offers.length),
        }))}
        selected={group.key}
        onSelected={onGroup}
        compact
      />
    )}
    {group.offers.map((offer) => (
      <TemplateOptionRow
        key={offer.id}
        template={offer}
        summary={summaryOf?.(offer)}
        selected={offer === chosen}
        accent={accent}
        inYuan={inYuan}
        onSelected={() => onChosen(offer.id)}
      />
    ))}
  </>
);

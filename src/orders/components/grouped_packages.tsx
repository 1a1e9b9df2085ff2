import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import type { PackageGroup } from '../package_groups';
import type { PackageTemplate } from '../package_template';
import { TemplateOptionRow } from './template_option_row';

type Option = Pick<PackageTemplate, 'id' | 'packageName' | 'price'>;

interface GroupedPackagesProps<Row extends Option> {
  groups: readonly PackageGroup<Row>[];
  /** The group whose packages are shown. */
  group: PackageGroup<Row>;
  chosen: Row | undefined;
  /** A CSS colour. */
  accent: string;
  /** A short description of a package. */
  summaryOf?: (offer: Row) => string;
  /** Shows yuan, for providers and staff. Buyers see beans. */
  inYuan?: boolean;
  onGroup: (key: string) => void;
  onChosen: (packageId: string) => void;
}

/** Lets the user choose a package, with a tab for each group. */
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

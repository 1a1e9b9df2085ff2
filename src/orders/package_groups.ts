interface Grouped {
  groupId?: string;
  groupName: string;
}

export interface PackageGroup<Row> {
  key: string;
  label: string;
  offers: Row[];
}

const OTHER = '__other__';
const groupOf = ({ groupId }: Grouped) => groupId || OTHER;

/** Keeps the order of the packages. Those without a group come last. */
export function groupPackages<Row extends Grouped>(packages: readonly Row[]): PackageGroup<Row>[] {
  const keys = [...new Set(packages.map(groupOf))].sort((a, b) => Number(a === OTHER) - Number(b === OTHER));
  return keys.map((key) => {
    const offers = packages.filter((offer) => groupOf(offer) === key);
    const name = key === OTHER ? '' : offers[0]!.groupName;
    return { key, label: name || '其他', offers };
  });
}

/** Returns the tapped group, the group of the chosen package, or the first one. */
export const groupInSight = <Row>(
  groups: readonly PackageGroup<Row>[],
  tappedKey: string | undefined,
  chosen: Row | undefined,
): PackageGroup<Row> | undefined =>
  groups.find(({ key }) => key === tappedKey) ??
  groups.find(({ offers }) => chosen && offers.includes(chosen)) ??
  groups[0];

/** Returns the packages of a region. In games with regions, there are none until one is chosen. */
export const packagesForZone = <Row extends { zoneIds: readonly string[] }>(
  packages: readonly Row[],
  zones: readonly unknown[],
  zoneId: string | undefined,
): readonly Row[] =>
  zones.length
    ? packages.filter(({ zoneIds }) => zoneId && (!zoneIds.length || zoneIds.includes(zoneId)))
    : packages;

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

/** In the order in which they appear; what belongs to none comes last. */
export function groupPackages<Row extends Grouped>(packages: readonly Row[]): PackageGroup<Row>[] {
  const keys = [...new Set(packages.map(groupOf))].sort((a, b) => Number(a === OTHER) - Number(b === OTHER));
  return keys.map((key) => {
    const offers = packages.filter((offer) => groupOf(offer) === key);
    const name = key === OTHER ? '' : offers[0]!.groupName;
    return { key, label: name || '其他', offers };
  });
}

/** The group that somebody looks at: the one he tapped, that of his package, or the first. */
export const groupInSight = <Row>(
  groups: readonly PackageGroup<Row>[],
  tappedKey: string | undefined,
  chosen: Row | undefined,
): PackageGroup<Row> | undefined =>
  groups.find(({ key }) => key === tappedKey) ??
  groups.find(({ offers }) => chosen && offers.includes(chosen)) ??
  groups[0];

/** Where there are regions, one must be chosen first. A package that names none is sold in all of them. */
export const packagesForZone = <Row extends { zoneIds: readonly string[] }>(
  packages: readonly Row[],
  zones: readonly unknown[],
  zoneId: string | undefined,
): readonly Row[] =>
  zones.length
    ? packages.filter(({ zoneIds }) => zoneId && (!zoneIds.length || zoneIds.includes(zoneId)))
    : packages;

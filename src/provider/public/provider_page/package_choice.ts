import {
  catalogueGameZones,
  findCatalogueGame,
  type GameZone,
  preferredOrOnlyOption,
} from '@/games/game_catalogue';
import { groupPackages, type PackageGroup } from '@/orders/package_groups';
import type { PublicPackage } from '../public_provider';

export const gameName = (id: string) => findCatalogueGame(id)?.name ?? '游戏';

/** The buyer's selection. Values that no longer exist are ignored. */
export interface PackageChoice {
  gameId?: string;
  zoneId?: string;
  groupKey?: string;
}

/** The options and the effective selection. */
interface PackageOffer {
  gameIds: string[];
  gameId: string | undefined;
  zones: GameZone[];
  zoneId: string | undefined;
  groups: PackageGroup<PublicPackage>[];
  group: PackageGroup<PublicPackage> | undefined;
}

/** Filters a provider's packages by game, region and group. */
export function narrowPackages(packages: readonly PublicPackage[], choice: PackageChoice): PackageOffer {
  const gameIds = [...new Set(packages.map((offer) => offer.gameId))];
  const gameId = gameIds.find((id) => id === choice.gameId) ?? gameIds[0];
  const ofGame = packages.filter((offer) => offer.gameId === gameId);
  const zones = catalogueGameZones(gameId).filter(({ id }) =>
    ofGame.some(({ zoneIds }) => zoneIds.includes(id)),
  );
  const zoneId = preferredOrOnlyOption(choice.zoneId, zones);
  // In games with regions, an order needs one.
  const listed = zones.length ? ofGame.filter(({ zoneIds }) => zoneId && zoneIds.includes(zoneId)) : ofGame;
  const groups = groupPackages(listed);
  const group = groups.find(({ key }) => key === choice.groupKey) ?? groups[0];
  return { gameIds, gameId, zones, zoneId, groups, group };
}

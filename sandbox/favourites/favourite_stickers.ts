import type { Account } from '../accounts';
import { type World, worldPart } from '../world';

const favouritesIn = worldPart(() => new Map<string, Set<string>>());

/** The ids of the stickers that somebody keeps. */
export function favouriteStickersOf(world: World, { id }: Account): Set<string> {
  const favourites = favouritesIn(world).get(id) ?? new Set();
  favouritesIn(world).set(id, favourites);
  return favourites;
}

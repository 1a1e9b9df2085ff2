import { type Account, demoPhones } from '../accounts';
import { type World, worldPart } from '../world';
import { looseStickerId } from './shop';

const favouritesIn = worldPart(() => new Map<string, Set<string>>());

/** Returns the ids of a user's favourite stickers. The buyer starts with one that is in no pack. */
export function favouriteStickersOf(world: World, { id, phone }: Account): Set<string> {
  const atFirst = phone === demoPhones.buyer ? [looseStickerId(world)] : [];
  const favourites = favouritesIn(world).get(id) ?? new Set(atFirst);
  favouritesIn(world).set(id, favourites);
  return favourites;
}

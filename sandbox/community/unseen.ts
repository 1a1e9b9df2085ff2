import type { Account } from '../accounts';
import { relationsIn } from '../follows/relations';
import { type World, worldPart } from '../world';
import { type Moment, momentsIn } from './moments';

const day = 86_400_000;

/** When a user last opened another user's posts, or the first page of a game's feed. */
const looksIn = worldPart((world) => ({ start: world.now(), at: new Map<string, number>() }));

const keyOf = (viewer: Account, what: string) => `${viewer.id} ${what}`;

export const noteLook = (world: World, viewer: Account, what: string) =>
  looksIn(world).at.set(keyOf(viewer, what), world.now());

/** Returns the followed users with new posts since the viewer's last visit, latest first. */
export function authorsWithNews(world: World, viewer: Account): Account[] {
  const { start, at } = looksIn(world);
  const isNew = ({ author, createdAt }: Moment) =>
    createdAt > (at.get(keyOf(viewer, author.id)) ?? start - day) &&
    relationsIn(world).follows(viewer, author);
  return [
    ...new Set(
      momentsIn(world)
        .filter(isNew)
        .map(({ author }) => author),
    ),
  ];
}

/** Counts the posts of others since the viewer last loaded the first page of this feed. */
export function countNewInFeed(world: World, viewer: Account, gameId: string): number {
  const last = looksIn(world).at.get(keyOf(viewer, `feed:${gameId}`)) ?? 0;
  return feedFor(world, viewer, gameId).filter(
    ({ author, createdAt }) => createdAt > last && author !== viewer,
  ).length;
}

export const feedFor = (world: World, viewer: Account, gameId: string): Moment[] =>
  momentsIn(world).filter(
    (moment) =>
      (!gameId || moment.gameId === gameId) && !relationsIn(world).hasBlocked(viewer, moment.author),
  );

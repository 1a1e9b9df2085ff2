import { type Account, accountsIn } from '../accounts';
import { approvedPhotosOf } from '../badges/user_badges';
import { gamesIn } from '../games/games';
import { storedPicture } from '../resources';
import { seedId } from '../seed_ids';
import type { World } from '../world';
import people from './people.json' with { type: 'json' };
import { newProvider, type Provider } from './providers';
import { reviewsFor } from './reviews';
import { type Authorization, newAuthorization } from './rights/authorization';

type Person = (typeof people)[number];

const announcements = [
  '晚上七点到凌晨一点在线，提前说一声更好排。',
  '新老板首单送一局，打得不开心可以换人。',
  '周末全天，工作日请预约。',
  '',
];

const galleries = [
  ['pictures/star-victory.webp', 'pictures/desk-night.webp', 'pictures/milk-tea.webp'],
  ['pictures/zero-score.webp', 'pictures/keyboard.webp'],
  ['pictures/snow-first.webp', 'pictures/headset.webp', 'pictures/noodles.webp', 'pictures/rain-cafe.webp'],
  ['pictures/cloud-view.webp'],
  [],
];

const skillPictures: Record<string, string[]> = {
  star: ['pictures/star-victory.webp', 'pictures/star-lobby.webp'],
  snow: ['pictures/snow-first.webp', 'pictures/snow-map.webp'],
  zero: ['pictures/zero-score.webp', 'pictures/match-history.webp'],
  cube: ['pictures/cube-podium.webp'],
  chess: ['pictures/rank-card.webp'],
  drift: ['pictures/drift-finish.webp'],
  tide: ['pictures/tide-catch.webp'],
  ball: ['pictures/ball-match.webp'],
};

export function seedProviders(world: World, providers: Provider[]) {
  providers.push(...people.map((person, index) => createProvider(world, person, index)));
}

function createProvider(world: World, person: Person, index: number): Provider {
  const account = accountsIn(world).named(person.name);
  const stored = (files: string[] = []) => files.map((file) => storedPicture(world, file));
  const authorizations = authorizationsFor(world, account, person, index);
  const provider = newProvider(world, account, 60_086 + index * 37);
  return Object.assign(provider, {
    version: 3,
    skillText: person.skill,
    skillImageOssIds: stored(skillPictures[person.games[0]!]),
    acceptStatus: person.accept as Provider['acceptStatus'],
    primaryGameId: authorizations[0]!.gameId,
    displayGameIds: [...new Set(authorizations.map(({ gameId }) => gameId))],
    authorizations,
    shop: {
      shopName: `${person.name}的小店`,
      announcement: announcements[index % announcements.length]!,
      tags: person.tags,
      tagColors: index % 2 ? [] : ['#7C3AED', '#2563EB', '#DB2777'].slice(0, person.tags.length),
      ...coverFor(world, person, account),
      mediaOssIds: stored(galleries[index % galleries.length]),
      status: 'PUBLISHED' as const,
      version: 2,
    },
    completedOrders: person.orders,
    responseSeconds: person.seconds,
    reviews: reviewsFor(world, account, Math.min(Math.round(person.orders / 12), 105), person.stars),
    packagesUnreadable: 'packagesUnreadable' in person,
  });
}

/** "photo" is the provider's approved photo, a file name a cover of the sandbox, and anything else a built-in cover. */
function coverFor(world: World, { cover }: Person, account: Account) {
  if (cover === 'photo') return { coverAssetId: '', coverOssId: approvedPhotosOf(world, account)[0]! };
  return cover.includes('/')
    ? { coverAssetId: '', coverOssId: storedPicture(world, cover) }
    : { coverAssetId: cover, coverOssId: '' };
}

function authorizationsFor(
  world: World,
  account: Account,
  { games, offers }: Person,
  index: number,
): Authorization[] {
  const serviceTypes = (['COMPANION', 'COACHING'] as const).filter(
    (type) => offers === 'both' || offers === type.toLowerCase(),
  );
  const served = games.map((code) => gamesIn(world).find(({ gameCode }) => gameCode === code)!);
  return served
    .flatMap((game) => serviceTypes.map((serviceType) => ({ game, serviceType })))
    .map(({ game, serviceType }, position) =>
      newAuthorization(world, account, {
        id: seedId('authorization', index * 20 + position),
        gameId: game.id,
        serviceType,
        // Every third provider does not serve the last region.
        zoneIds: game.zones
          .slice(0, index % 3 === 2 ? Math.max(game.zones.length - 1, 1) : undefined)
          .map(({ id }) => id),
      }),
    );
}

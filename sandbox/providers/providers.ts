import { type Account, accountsIn } from '../accounts';
import { approvedPhotosOf } from '../badges/user_badges';
import { gamesIn, type ServiceType } from '../games/games';
import { type PackageTemplate, packageTemplatesIn } from '../games/package_templates';
import { setVipLevel, vipLevelOf } from '../member/memberships';
import { storedPicture } from '../resources';
import { refuse } from '../routes';
import { seedId } from '../seed_ids';
import { type World, worldPart } from '../world';
import people from './people.json' with { type: 'json' };
import { type Review, reviewsFor } from './reviews';
import { type Authorization, newAuthorization } from './rights/authorization';
import type { Quota } from './rights/limits';

/** Somebody who serves others in games. */
export interface Provider {
  readonly account: Account;
  providerNo: string;
  status: 'ACTIVE' | 'DISABLED';
  disableReason: string;
  /** When he was disabled for good because he broke the rules of the house. */
  violatedAt?: number;
  /** Rises with every change of the profile. */
  version: number;
  introduction: string;
  skillText: string;
  skillImageOssIds: string[];
  acceptStatus: 'INSTANT' | 'BUSY' | 'BOOKABLE';
  orderFull: boolean;
  homeListVisible: boolean;
  primaryGameId: string;
  displayGameIds: string[];
  authorizations: Authorization[];
  /** The packages he took off sale, by `packageKey`. */
  closedPackages: ReadonlySet<string>;
  /** That of his membership. Some packages take a higher one. */
  vipLevel: number;
  quota: Quota;
  shop: Shop;
  completedOrders: number;
  responseSeconds: number;
  reviews: Review[];
  /** His packages come broken when his page asks for them. */
  packagesUnreadable: boolean;
}

export interface Shop {
  shopName: string;
  announcement: string;
  tags: string[];
  tagColors: string[];
  coverAssetId: string;
  coverOssId: string;
  mediaOssIds: string[];
  status: 'DRAFT' | 'PUBLISHED';
  /** 0 as long as he has not opened one. */
  version: number;
}

type Person = (typeof people)[number];

export const providersIn = worldPart((world): Provider[] =>
  people.map((person, index) => createProvider(world, person, index)),
);

export const providerOf = (world: World, account: Account): Provider | undefined =>
  providersIn(world).find((provider) => provider.account.id === account.id);

/** Others know a provider by his user name. */
export const providerWithPublicId = (world: World, publicUserId: string): Provider =>
  providersIn(world).find(({ account }) => account.username === publicUserId) ?? refuse('大神不存在或已下线');

export const serviceTypesOf = ({ authorizations }: Provider): ServiceType[] => [
  ...new Set(authorizations.filter(({ status }) => status === 'ACTIVE').map((one) => one.serviceType)),
];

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

/** Somebody who has just become one: he has sold nothing and opened no shop. */
export const newProvider = (world: World, account: Account, providerNo: number): Provider => ({
  account,
  providerNo: String(providerNo),
  status: 'ACTIVE',
  disableReason: '',
  version: 1,
  introduction: account.bio,
  skillText: '',
  skillImageOssIds: [],
  acceptStatus: 'BUSY',
  orderFull: false,
  homeListVisible: true,
  primaryGameId: '',
  displayGameIds: [],
  authorizations: [],
  closedPackages: new Set(),
  get vipLevel() {
    return vipLevelOf(world, account);
  },
  set vipLevel(level) {
    setVipLevel(world, account, level);
  },
  quota: { level: vipLevelOf(world, account), wished: [] },
  shop: {
    shopName: `${account.nickname}的小店`,
    announcement: '',
    tags: [],
    tagColors: [],
    coverAssetId: '',
    coverOssId: '',
    mediaOssIds: [],
    status: 'DRAFT',
    version: 0,
  },
  completedOrders: 0,
  responseSeconds: 0,
  reviews: [],
  packagesUnreadable: false,
});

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

/** "photo" is the approved one of the provider, a file one of the world's covers, and all else a cover of the app. */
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
        // Every third provider leaves the last region to others.
        zoneIds: game.zones
          .slice(0, index % 3 === 2 ? Math.max(game.zones.length - 1, 1) : undefined)
          .map(({ id }) => id),
      }),
    );
}

/** A package template in the hands of one provider. */
export interface OfferedPackage extends PackageTemplate {
  authorization: Authorization;
  closed: boolean;
  vipLocked: boolean;
  listed: boolean;
}

export const packageKey = (authorizationId: string, packageTemplateId: string) =>
  `${authorizationId}#${packageTemplateId}`;

/** Everything he could sell, in the regions that he serves. */
export const packagesOf = (world: World, provider: Provider): OfferedPackage[] =>
  provider.authorizations.flatMap((authorization) => {
    const { status } = authorization;
    if (status === 'REJECTED' || status === 'REVOKED') return [];
    const isOpen = status === 'ACTIVE' && provider.vipLevel > 0;
    return packageTemplatesIn(world)
      .filter(
        ({ gameId, serviceType }) =>
          gameId === authorization.gameId && serviceType === authorization.serviceType,
      )
      .map((template) => {
        const closed = provider.closedPackages.has(packageKey(authorization.id, template.id));
        const vipLocked = template.minVipLevel > provider.vipLevel;
        const zoneIds = template.zoneIds.length
          ? template.zoneIds.filter((id) => authorization.zoneIds.includes(id))
          : authorization.zoneIds;
        const listed = isOpen && !closed && !vipLocked;
        return { ...template, authorization, closed, vipLocked, listed, zoneIds };
      });
  });

import type { Account } from '../accounts';
import type { ServiceType } from '../games/games';
import { type PackageTemplate, packageTemplatesIn } from '../games/package_templates';
import { setVipLevel, vipLevelOf } from '../member/memberships';
import { refuse } from '../routes';
import { type World, worldPart } from '../world';
import type { Review } from './reviews';
import type { Authorization } from './rights/authorization';
import type { Quota } from './rights/limits';

export interface Provider {
  readonly account: Account;
  providerNo: string;
  status: 'ACTIVE' | 'DISABLED';
  disableReason: string;
  /** When the provider was banned for a violation. */
  violatedAt?: number;
  /** Increased with every change of the profile. */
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
  /** The packages taken off sale, by `packageKey`. */
  closedPackages: ReadonlySet<string>;
  /** The membership level. Some packages require a higher one. */
  vipLevel: number;
  quota: Quota;
  shop: Shop;
  completedOrders: number;
  responseSeconds: number;
  reviews: Review[];
  /** Makes the package list unreadable, to test the app. */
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
  /** 0 until the shop is created. */
  version: number;
}

export const providersIn = worldPart((): Provider[] => []);

export const providerOf = (world: World, account: Account): Provider | undefined =>
  providersIn(world).find((provider) => provider.account.id === account.id);

/** The public id of a provider is their user name. */
export const providerWithPublicId = (world: World, publicUserId: string): Provider =>
  providersIn(world).find(({ account }) => account.username === publicUserId) ?? refuse('大神不存在或已下线');

export const serviceTypesOf = ({ authorizations }: Provider): ServiceType[] => [
  ...new Set(authorizations.filter(({ status }) => status === 'ACTIVE').map((one) => one.serviceType)),
];

/** A new provider without sales or a shop. */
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

/** A package template as sold by a provider. */
interface OfferedPackage extends PackageTemplate {
  authorization: Authorization;
  closed: boolean;
  vipLocked: boolean;
  listed: boolean;
}

export const packageKey = (authorizationId: string, packageTemplateId: string) =>
  `${authorizationId}#${packageTemplateId}`;

/** All packages that the provider could sell, with their regions. */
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

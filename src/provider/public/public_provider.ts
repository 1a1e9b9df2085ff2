import { readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import {
  readDistinctTexts,
  readIds,
  readObjects,
  readOptionalId,
  readTexts,
  requireList,
} from '@/core/values/list_readers';
import {
  isJsonObject,
  type JsonObject,
  readDouble,
  readInt,
  readPositiveId,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';
import type { ProviderOffer } from '@/orders/placing/to_provider/provider_offer';
import type { Icon } from '@/ui_kit/theme/icon';
import BoltIcon from '~icons/ic/round-bolt';
import BookableIcon from '~icons/ic/round-event-available';
import BusyIcon from '~icons/ic/round-schedule';
import {
  type ProviderAcceptStatus,
  type ProviderShop,
  readAcceptStatus,
  readProviderShop,
} from '../centre/provider_record';

export type ProviderGender = 'male' | 'female' | 'unknown';

/** The public record of a provider ("大神"). */
export interface PublicProviderDetail {
  providerNo: string;
  /** The user name, not the account id. Used in URLs, reviews and shared cards. */
  publicUserId: string;
  userId: string;
  /** The chat user id. */
  imUserId: string;
  primaryGameId?: string;
  displayGameIds: string[];
  displayName: string;
  introduction: string;
  skillText: string;
  skillImageUrls: string[];
  avatarUrl: string;
  gender: ProviderGender;
  shop?: ProviderShop;
  packages: PublicPackage[];
  badges: ProviderBadgeEntry[];
  completedOrderCount: number;
  reviewCount: number;
  averageRating?: number;
  /** The percentage of good reviews. */
  positiveRate?: number;
  averageResponseSeconds?: number;
  acceptStatus: ProviderAcceptStatus;
  orderFull: boolean;
  /** The viewer has marked the provider as a favourite. */
  favorited: boolean;
}

/** A package on a provider's page, with more than an order needs. */
export interface PublicPackage extends ProviderOffer {
  groupId?: string;
  groupName: string;
}

export interface ProviderBadgeEntry {
  badgeCode: string;
  badgeName: string;
  iconUrl: string;
  userDescription: string;
  worn: boolean;
  rankCredentials: ProviderRankCredential[];
}

/** A game rank verified by the platform. */
export interface ProviderRankCredential {
  gameId: string;
  rankLabel: string;
}

export interface ProviderReview {
  reviewerName: string;
  reviewerAvatarUrl: string;
  /** One to five stars. */
  rating: number;
  content: string;
  reviewTime?: Date;
}

export function readPublicProviderDetail(data: unknown): PublicProviderDetail {
  const json = requireJsonObject(data, '大神详情格式异常');
  return {
    ...textsIn(json, 'providerNo', 'publicUserId', 'userId', 'imUserId', 'displayName', 'introduction'),
    ...textsIn(json, 'skillText', 'avatarUrl'),
    primaryGameId: readOptionalId(json.primaryGameId),
    displayGameIds: readIds(json.displayGameIds),
    skillImageUrls: readTexts(requireList(json.skillImageUrls, '技能图片')),
    gender: readGender(json.gender),
    shop: isJsonObject(json.shop) ? readProviderShop(json.shop) : undefined,
    packages: readObjects(json.packages, readPublicPackage),
    badges: readObjects(json.badges, readProviderBadgeEntry),
    completedOrderCount: readInt(json.completedOrderCount, 0),
    reviewCount: readInt(json.reviewCount, 0),
    averageRating: readDouble(json.averageRating, undefined),
    positiveRate: readDouble(json.positiveRate, undefined),
    averageResponseSeconds: readInt(json.averageResponseSeconds, undefined),
    acceptStatus: readAcceptStatus(json.acceptStatus),
    orderFull: json.orderFull === true,
    favorited: json.favorited === true,
  };
}

function readGender(value: unknown): ProviderGender {
  const gender = textOf(value).toLowerCase();
  return gender === 'male' || gender === 'female' ? gender : 'unknown';
}

const readPublicPackage = (json: JsonObject): PublicPackage => ({
  packageTemplateId: readPositiveId(json.packageTemplateId, '套餐模板ID'),
  authorizationId: readPositiveId(json.authorizationId, '服务授权ID'),
  ...textsIn(json, 'packageName', 'description', 'serviceSpec', 'serviceType', 'groupName'),
  price: readYuan(json.price),
  gameId: readPositiveId(json.gameId, '游戏ID'),
  groupId: readOptionalId(json.groupId),
  zoneIds: readDistinctTexts(json.zoneIds),
});

export const readProviderBadgeEntry = (json: JsonObject): ProviderBadgeEntry => ({
  ...textsIn(json, 'badgeCode', 'badgeName', 'iconUrl', 'userDescription'),
  worn: json.worn === true,
  rankCredentials: readObjects(json.rankCredentials, readRankCredential),
});

const readRankCredential = (json: JsonObject): ProviderRankCredential => ({
  gameId: readPositiveId(json.gameId, '段位游戏ID'),
  rankLabel: textOf(json.rankLabel),
});

export const readProviderReview = (json: JsonObject): ProviderReview => ({
  ...textsIn(json, 'reviewerName', 'reviewerAvatarUrl', 'content'),
  rating: Math.min(Math.max(readInt(json.rating, 0), 1), 5),
  reviewTime: readDateTime(json.reviewTime),
});

/** All other services count as companionship. */
export const isCoaching = ({ serviceType }: Pick<PublicPackage, 'serviceType'>) => serviceType === 'COACHING';

/** The pictures of the provider's page, without the cover. */
export const shopMediaUrls = (shop: ProviderShop | undefined): string[] =>
  (shop?.media ?? []).map(({ url }) => url).filter(Boolean);

const badgeRanks: Record<string, number> = { gold: 0, fun: 1, rank: 2, platform: 8 };
const badgeRank = ({ badgeCode }: ProviderBadgeEntry) => badgeRanks[badgeCode] ?? 4;

/** Selects up to three badges for a provider: the worn ones, or else the most significant. */
export function selectDisplayBadges(badges: readonly ProviderBadgeEntry[]): ProviderBadgeEntry[] {
  // The photo badge is shown on the cover.
  const shown = badges.filter(({ badgeCode }) => badgeCode !== 'avatar');
  const worn = shown.filter((badge) => badge.worn);
  const chosen = worn.length ? worn : shown.toSorted((a, b) => badgeRank(a) - badgeRank(b));
  return chosen.slice(0, 3);
}

/** Returns the verified rank in the main game, or any if there is no main game. */
export function primaryRankCredential({
  badges,
  primaryGameId,
}: Pick<PublicProviderDetail, 'badges' | 'primaryGameId'>): ProviderRankCredential | undefined {
  return badges
    .flatMap((badge) => badge.rankCredentials)
    .find(({ gameId }) => !primaryGameId || gameId === primaryGameId);
}

/** "星陨纪元 · 星耀": a game with the provider's rank in it. */
export function gameRankLabel(
  game: { id: string; name: string },
  credential: ProviderRankCredential | undefined,
): string {
  if (!credential) return game.name;
  const { gameId, rankLabel } = credential;
  if (gameId !== game.id || !game.name.trim()) return rankLabel;
  const [, ...rank] = rankLabel.split(' · ');
  return `${game.name} · ${rank.length ? rank.join(' · ').trim() : rankLabel}`;
}

export const acceptStatusLook: Record<ProviderAcceptStatus, { text: string; color: string; icon: Icon }> = {
  instant: { text: '秒接单', color: 'var(--color-success)', icon: BoltIcon },
  busy: { text: '忙碌', color: 'var(--color-warning)', icon: BusyIcon },
  bookable: { text: '可预约', color: 'var(--color-info)', icon: BookableIcon },
};

export const rankMetrics = { orders: '接单榜', rating: '评分榜' };
export type ProviderRankMetric = keyof typeof rankMetrics;

export const rankPeriods = {
  day: { label: '日榜', caption: '今天' },
  week: { label: '周榜', caption: '本周' },
  month: { label: '月榜', caption: '本月' },
};
export type ProviderRankPeriod = keyof typeof rankPeriods;

export interface ProviderRankEntry {
  rank: number;
  publicUserId: string;
  displayName: string;
  avatarUrl: string;
  /** Formatted, such as "328 单" or "4.9 分". */
  valueText: string;
  primaryGameId?: string;
}

export const readProviderRankEntry = (json: JsonObject): ProviderRankEntry => ({
  rank: readInt(json.rank, 0),
  ...textsIn(json, 'publicUserId', 'displayName', 'avatarUrl', 'valueText'),
  primaryGameId: readOptionalId(json.primaryGameId),
});

import { type Money, readYuan } from '@/core/money';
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
  readFlag,
  readInt,
  readPositiveId,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';

/** Whether a provider takes orders at once, by appointment, or not now. */
export type ProviderAcceptStatus = 'instant' | 'busy' | 'bookable';

/** The full record of a provider, for their own centre. */
export interface ProviderOperationsProfile {
  profile?: ProviderProfile;
  authorizations: ServiceAuthorization[];
  shop?: ProviderShop;
  packages: ProviderPackage[];
  contract?: ContractSummary;
  contracts: ContractSummary[];
  currentHr?: HrContact;
}

export interface ProviderProfile {
  providerNo: string;
  publicUserId: string;
  primaryGameId?: string;
  /** The games on the card in the providers list, in display order. */
  displayGameIds: string[];
  displayName: string;
  introduction: string;
  skillText: string;
  skillImages: ShopMedia[];
  status: string;
  /** Sent with every change of the profile. The backend refuses an outdated one. */
  version: number;
  acceptStatus: ProviderAcceptStatus;
  /** The provider has reached the order limit and is shown as busy. */
  orderFull: boolean;
  disableReason: string;
  homeListVisible: boolean;
}

/** The authorization for one service in one game. */
export interface ServiceAuthorization {
  id: string;
  gameId: string;
  gameName: string;
  gameIconUrl: string;
  serviceType: string;
  status: string;
  decisionReason: string;
  zoneIds: string[];
  /** In the order of `zoneIds`; may be shorter. */
  zoneNames: string[];
}

/** The content of a provider's home page. */
export interface ProviderShop {
  shopName: string;
  announcement: string;
  tags: string[];
  /** In the order of `tags`; "" for the default colour. */
  tagColors: string[];
  /** A built-in cover. */
  coverAssetId: string;
  coverUrl: string;
  coverOssId?: string;
  coverAvatarVerified: boolean;
  media: ShopMedia[];
  status: string;
  version: number;
}

export interface ShopMedia {
  /** "0" if the backend sent only the address. */
  ossId: string;
  url: string;
}

export interface ProviderPackage {
  id: string;
  authorizationId: string;
  packageName: string;
  description: string;
  price: Money;
  serviceSpec: string;
  listed: boolean;
  /** Taken off sale by the provider. */
  closed: boolean;
  groupId?: string;
  groupName: string;
  minVipLevel: number;
  minVipLevelName: string;
  vipLocked: boolean;
  zoneIds: string[];
}

export interface ContractSummary {
  contractNo: string;
  endTime?: Date;
  effective: boolean;
  expiring: boolean;
  expired: boolean;
  renewalPending: boolean;
  depositStatus?: string;
}

/** The adviser who looks after a provider. */
export interface HrContact {
  publicUserId: string;
  nickname: string;
  imUserId: string;
  avatar: string;
}

export function readOperationsProfile(data: unknown): ProviderOperationsProfile {
  const json = requireJsonObject(data, '大神运营资料格式异常');
  return {
    profile: readOptional(json.profile, readProviderProfile),
    authorizations: readObjects(json.authorizations, readServiceAuthorization),
    shop: readOptional(json.shop, readProviderShop),
    packages: readObjects(json.packages, readProviderPackage),
    contract: readOptional(json.contract, readContractSummary),
    contracts: readObjects(json.contracts, readContractSummary),
    currentHr: readOptional(json.currentHr, readHrContact),
  };
}

function readOptional<T>(value: unknown, read: (json: JsonObject) => T): T | undefined {
  return isJsonObject(value) ? read(value) : undefined;
}

const readProviderProfile = (json: JsonObject): ProviderProfile => ({
  ...textsIn(json, 'providerNo', 'publicUserId', 'displayName', 'introduction', 'skillText'),
  ...textsIn(json, 'status', 'disableReason'),
  primaryGameId: readOptionalId(json.primaryGameId),
  displayGameIds: readIds(json.displayGameIds),
  skillImages: readSkillImages(json),
  version: readInt(json.version, 0),
  acceptStatus: readAcceptStatus(json.acceptStatus),
  orderFull: json.orderFull === true,
  homeListVisible: textOf(json.homeListVisible) !== '0',
});

/** Pairs ids and addresses before dropping invalid ones, so that a gap does not shift the ids. */
function readSkillImages(json: JsonObject): ShopMedia[] {
  const urls = requireList(json.skillImageUrls, '技能图片');
  return requireList(json.skillImageOssIds, '技能图片')
    .map((id, index) => ({ ossId: readOptionalId(id) ?? '', url: textOf(urls[index]) }))
    .filter(({ ossId, url }) => ossId && url);
}

export function readAcceptStatus(value: unknown): ProviderAcceptStatus {
  const status = textOf(value).toLowerCase();
  return status === 'instant' || status === 'busy' ? status : 'bookable';
}

const readServiceAuthorization = (json: JsonObject): ServiceAuthorization => ({
  id: readPositiveId(json.id, '服务授权ID'),
  gameId: readPositiveId(json.gameId, '游戏ID'),
  ...textsIn(json, 'gameName', 'gameIconUrl', 'serviceType', 'status', 'decisionReason'),
  zoneIds: readDistinctTexts(json.zoneIds),
  zoneNames: readTexts(json.zoneNames),
});

export const readProviderShop = (json: JsonObject): ProviderShop => ({
  ...textsIn(json, 'shopName', 'announcement', 'coverAssetId', 'coverUrl', 'status'),
  tags: readTexts(requireList(json.tags, '主页标签')),
  tagColors: requireList(json.tagColors, '标签颜色').map(textOf),
  coverOssId: readOptionalId(json.coverOssId),
  coverAvatarVerified: readFlag(json.coverAvatarVerified),
  media: readShopMedia(json),
  version: readInt(json.version, 0),
});

function readShopMedia({ media, mediaUrls }: JsonObject): ShopMedia[] {
  if (!Array.isArray(media)) {
    return readTexts(requireList(mediaUrls, '店铺媒体')).map((url) => ({ ossId: '0', url }));
  }
  return readObjects(media, ({ ossId, url }) => ({
    ossId: readPositiveId(ossId, '店铺媒体ID'),
    url: textOf(url),
  }));
}

const readProviderPackage = (json: JsonObject): ProviderPackage => ({
  id: readPositiveId(json.id, '套餐ID'),
  authorizationId: readPositiveId(json.authorizationId, '服务授权ID'),
  ...textsIn(json, 'packageName', 'description', 'serviceSpec', 'groupName', 'minVipLevelName'),
  price: readYuan(json.price),
  listed: json.listed === true,
  closed: json.closed === true,
  groupId: readOptionalId(json.groupId),
  minVipLevel: readInt(json.minVipLevel, 0),
  vipLocked: json.vipLocked === true,
  zoneIds: readDistinctTexts(json.zoneIds),
});

const readContractSummary = (json: JsonObject): ContractSummary => ({
  contractNo: textOf(json.contractNo),
  endTime: readDateTime(json.endTime),
  effective: readFlag(json.effective),
  expiring: readFlag(json.expiring),
  expired: readFlag(json.expired),
  renewalPending: readFlag(json.renewalPending),
  depositStatus: textOf(json.depositStatus).toUpperCase() || undefined,
});

const readHrContact = (json: JsonObject): HrContact =>
  textsIn(json, 'publicUserId', 'nickname', 'imUserId', 'avatar');

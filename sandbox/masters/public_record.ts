import type { Account } from '../accounts';
import { badgesIn } from '../badges/badges';
import { activeBadgesOf, approvedPhotosOf } from '../badges/user_badges';
import { resourceUrl } from '../resources';
import { timeText, type World } from '../world';
import { favouritesIn } from './favourites';
import { type Master, packagesOf } from './masters';

const genders = { '0': 'MALE', '1': 'FEMALE', '2': 'UNKNOWN' };

/** A master as `viewer` sees him. */
export const publicRecord = (world: World, master: Master, viewer: Account) => ({
  providerNo: master.providerNo,
  publicUserId: master.account.username,
  userId: master.account.id,
  imUserId: master.account.imUserId,
  primaryGameId: master.primaryGameId,
  displayGameIds: master.displayGameIds,
  displayName: master.account.nickname,
  avatarUrl: master.account.avatar,
  gender: genders[master.account.sex],
  introduction: master.introduction,
  skillText: master.skillText,
  skillImageUrls: master.skillImageOssIds.map((ossId) => resourceUrl(world, ossId)),
  shop: shopRecord(world, master),
  packages: packagesOnSale(world, master),
  badges: badgeEntries(world, master.account),
  ...figuresOf(master),
  acceptStatus: master.orderFull ? 'BUSY' : master.acceptStatus,
  orderFull: master.orderFull,
  favorited: favouritesIn(world).get(viewer.id)?.includes(master.account.id) ?? false,
  approvedTime: timeText(master.account.createdAt),
});

export function figuresOf({ reviews, completedOrders, responseSeconds }: Master) {
  const count = reviews.length;
  const sum = reviews.reduce((total, { rating }) => total + rating, 0);
  const good = reviews.filter(({ rating }) => rating >= 4).length;
  return {
    completedOrderCount: completedOrders,
    reviewCount: count,
    averageRating: count ? Number((sum / count).toFixed(1)) : null,
    positiveRate: count ? Number(((good / count) * 100).toFixed(1)) : null,
    averageResponseSeconds: responseSeconds || null,
  };
}

/** Both the master and everybody else get his shop like this. */
export function shopRecord(world: World, { account, shop }: Master) {
  const { mediaOssIds, coverOssId, ...plain } = shop;
  return {
    ...plain,
    coverOssId: coverOssId || null,
    coverUrl: coverOssId ? resourceUrl(world, coverOssId) : '',
    coverAvatarVerified: approvedPhotosOf(world, account).includes(coverOssId),
    media: mediaOssIds.map((ossId) => ({ ossId, url: resourceUrl(world, ossId) })),
  };
}

const packagesOnSale = (world: World, master: Master) =>
  packagesOf(world, master)
    .filter(({ listed, zoneIds }) => listed && zoneIds.length)
    .map((offer) => ({
      packageTemplateId: offer.id,
      authorizationId: offer.authorization.id,
      packageName: offer.packageName,
      description: offer.description,
      price: offer.price,
      durationMinutes: offer.durationMinutes,
      serviceSpec: offer.serviceSpec,
      gameId: offer.gameId,
      serviceType: offer.serviceType,
      groupId: offer.groupId,
      groupName: offer.groupName,
      zoneIds: offer.zoneIds,
    }));

const badgeEntries = (world: World, account: Account) =>
  activeBadgesOf(world, account).map(({ badgeId, worn, credentialLabel, rankCredentials }) => {
    const badge = badgesIn(world).find(({ id }) => id === badgeId)!;
    return {
      badgeCode: badge.badgeCode,
      badgeName: badge.badgeName,
      iconUrl: badge.iconUrl,
      credentialLabel,
      userSummary: badge.userSummary,
      userDescription: badge.userDescription,
      obtainDescription: badge.obtainDescription,
      worn,
      rankCredentials,
    };
  });

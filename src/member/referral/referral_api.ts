import { type Money, parseAmountCents } from '@/core/money';
import { callApi, type PagedRows, requireJsonObject } from '@/core/network';
import { type JsonObject, readDouble, readInt, textOf, textOr } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** The user's earnings from invitations. */
export interface ReferralOverview {
  inviteCode: string;
  /** "" while invitation links are disabled. */
  inviteLink: string;
  invitedCount: number;
  monthInvitedCount: number;
  totalEarnings: Money;
  monthEarnings: Money;
  /** As a fraction: 0.05 is 5%. */
  maxShareRate: number;
}

export const readReferralOverview = (json: JsonObject): ReferralOverview => ({
  inviteCode: textOf(json.inviteCode),
  inviteLink: textOf(json.inviteLink),
  invitedCount: readInt(json.invitedCount, 0),
  monthInvitedCount: readInt(json.monthInvitedCount, 0),
  totalEarnings: parseAmountCents(json.totalEarnings ?? 0, '累计推荐分成'),
  monthEarnings: parseAmountCents(json.monthEarnings ?? 0, '本月推荐分成'),
  maxShareRate: readDouble(json.maxShareRate, 0),
});

/** For example "5%" or "12.5%", or "" without a rate. */
export const shareRateText = (rate: number): string =>
  rate > 0 ? `${Number((rate * 100).toFixed(1))}%` : '';

/** A user who registered through an invitation. */
export interface ReferralInvitee {
  /** The "ID" that users see, "" if the user's page is not accessible. */
  username: string;
  nickname: string;
  avatar: string | undefined;
  userLevel: number;
  vip: boolean;
  premiumId: boolean;
  premiumLevel: string | undefined;
  registerTime: Date | undefined;
  orderCount: number;
  /** The referrer's earnings from this user's orders. */
  contributedAmount: Money;
}

/** Stricter than `readFlag`: "TRUE" is not true here. */
const readExactFlag = (value: unknown) => ['true', '1'].includes(String(value));

export const readReferralInvitee = (json: JsonObject): ReferralInvitee => ({
  username: textOf(json.username),
  nickname: textOr(json.nickname, '新用户'),
  avatar: textOr(json.avatar, undefined),
  userLevel: Math.min(Math.max(readInt(json.userLevel, 1), 1), 999),
  vip: readExactFlag(json.vip),
  premiumId: readExactFlag(json.premiumId),
  premiumLevel: textOr(json.premiumLevel, undefined),
  registerTime: readServerTime(json.registerTime),
  orderCount: readInt(json.orderCount, 0),
  contributedAmount: parseAmountCents(json.contributedAmount ?? 0, '推荐分成'),
});

/** Returns the raw JSON for the cache. `readReferralOverview` reads it. */
export const fetchReferralOverview = (): Promise<JsonObject> =>
  callApi('GET', '/app/referral/overview', '获取推荐官信息', {
    read: (data) => requireJsonObject(data, '推荐官信息格式异常'),
  });

export const fetchReferralInvitees = (pageNum: number): Promise<PagedRows<ReferralInvitee>> =>
  callApi('GET', '/app/referral/invitees', '获取邀请记录', {
    query: { pageNum, pageSize: 20 },
    readRow: readReferralInvitee,
  });

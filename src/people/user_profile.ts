import { ApiError, requireJsonObject } from '@/core/network';
import { type JsonObject, readFlag, readFlagOrNumber, readInt, textOf } from '@/core/values/readers';

/** The relation between the signed-in user and another one. */
export interface FollowStatus {
  following: boolean;
  followedBy: boolean;
  mutual: boolean;
  blocked: boolean;
  /** The name that the signed-in user has given the other one. */
  remark?: string;
  /** A close friend ("密友"). */
  care: boolean;
}

export interface UserProfile extends FollowStatus {
  /** Used to follow, block and remark, and for the user page and posts. */
  id: string;
  /** The chat user id. */
  imUserId: string;
  /** The "ID" that users see and search for. */
  username: string;
  nickname: string;
  avatar?: string;
  bio?: string;
  sex?: string;
  age?: number;
  province?: string;
  city?: string;
  userLevel?: number;
  vipLevel?: number;
  isSelf: boolean;
  momentsCover?: string;
  profileCardCover?: string;
  profileTags: string[];
  isPremiumId: boolean;
  premiumLevel?: string;
  official: boolean;
}

/** Reads a user without their relation. */
export function readUserProfile(value: unknown): UserProfile {
  const json = requireJsonObject(value, '用户资料格式异常');
  return { ...readPerson(json, 'id'), ...readStanding({}) };
}

/** Reads a user with their relation. */
export function readRelationProfile(json: JsonObject): UserProfile {
  return { ...readPerson(json, 'userId'), ...readStanding(json) };
}

export function readFollowStatus(value: unknown): FollowStatus {
  const json = requireJsonObject(value, '关注状态格式异常');
  requireText(json, 'targetUserId');
  return readStanding(json);
}

/** The name for titles and sheets. Lists show the remark first. */
export const userDisplayName = ({ nickname, username }: Pick<UserProfile, 'nickname' | 'username'>): string =>
  nickname || username || '用户';

/** Tags may be an array, its JSON text, or a comma-separated text. */
export function readProfileTags(value: unknown): string[] {
  const tags = typeof value === 'string' ? splitTags(value) : value;
  return Array.isArray(tags) ? tags.map(textOf).filter(Boolean) : [];
}

function splitTags(text: string): unknown[] {
  try {
    const tags: unknown = JSON.parse(text);
    if (Array.isArray(tags)) return tags;
  } catch {
    // Not JSON.
  }
  return text.split(',');
}

function readPerson(json: JsonObject, idKey: string): Omit<UserProfile, keyof FollowStatus> {
  const id = requireText(json, idKey);
  const optional = (value: unknown) => textOf(value) || undefined;
  return {
    id,
    imUserId: textOf(json.imUserId) || id,
    username: textOf(json.username),
    nickname: textOf(json.nickname),
    avatar: optional(json.avatar),
    bio: optional(json.bio),
    sex: optional(json.sex),
    age: readInt(json.age, undefined),
    province: optional(json.province),
    city: optional(json.city),
    userLevel: readInt(json.user_level, undefined),
    vipLevel: readInt(json.vip_level, undefined),
    isSelf: readFlag(json.isSelf),
    momentsCover: optional(json.moments_cover ?? json.momentsCover),
    profileCardCover: optional(json.profile_card_cover ?? json.profileCardCover),
    profileTags: readProfileTags(json.profile_tags ?? json.profileTags),
    isPremiumId: readFlagOrNumber(json.is_premium_id ?? json.isPremiumId),
    premiumLevel: optional(json.premium_level ?? json.premiumLevel),
    official: readFlag(json.official),
  };
}

const readStanding = (json: JsonObject): FollowStatus => ({
  following: readFlag(json.following),
  followedBy: readFlag(json.followedBy),
  mutual: readFlag(json.mutual),
  blocked: readFlag(json.blocked),
  remark: textOf(json.remark) || undefined,
  care: readFlag(json.care),
});

export function requireText(json: JsonObject, key: string): string {
  const text = textOf(json[key]);
  if (!text) throw new ApiError(`用户资料缺少 ${key}`);
  return text;
}

import { bareId, callApi, requireJsonObject } from '@/core/network';
import { accountIdOf } from '@/core/session/accounts';
import { changeUserRecord, loadCurrentUserRecord } from '@/core/session/current_user';
import { SessionScope } from '@/core/session/session_scope';
import { activeAccountId } from '@/core/storage/cache_store';
import {
  isJsonObject,
  isWebAddress,
  type JsonObject,
  readFlagOrNumber,
  readInt,
  textOf,
  textsIn,
  valueIn,
} from '@/core/values/readers';
import { readDateTime, serverDay } from '@/core/values/times';
import { characterCount } from '@/ui_kit/inputs/text_entry';
import type { CalendarDay } from '@/ui_kit/prompts/calendar_day';
import { faultOfName } from './nickname';
import { readProfileTags } from './user_profile';

export type ProfileGender = 'secret' | 'male' | 'female';

/** Also the field name in the backend. */
export type ProfileImageKind = 'avatar' | 'profileCardCover' | 'momentsCover';

export interface ProfilePicture {
  url?: string;
  /** The id in the backend's file storage. */
  ossId?: string;
}

/** The editable fields of the user's profile. */
export interface ProfileDraft {
  nickname: string;
  bio: string;
  province: string;
  city: string;
  address: string;
  sex: ProfileGender;
  /** "" if not set. */
  birthday: CalendarDay;
  tags: readonly string[];
}

/** The signed-in user's own profile. */
export interface OwnProfile extends ProfileDraft {
  id: string;
  /** The "ID" that users see and search for. */
  username: string;
  pictures: Readonly<Record<ProfileImageKind, ProfilePicture>>;
  userLevel: number;
  vipLevel: number;
  isPremiumId: boolean;
  premiumLevel?: string;
}

export const MAX_TAGS = 4;
export const MAX_TAG_LENGTH = 6;

/** The maximum lengths in characters, and the labels for error messages. */
export const textLimits = {
  nickname: { limit: 30, label: '昵称' },
  province: { limit: 50, label: '省份' },
  city: { limit: 50, label: '城市' },
  address: { limit: 200, label: '详细地址' },
  bio: { limit: 500, label: '个人简介' },
} as const satisfies Partial<Record<keyof ProfileDraft, object>>;
export type ProfileText = keyof typeof textLimits;

const texts = Object.keys(textLimits) as ProfileText[];

/** Returns the cached profile of the signed-in user. Observable. */
export function loadOwnProfile(): OwnProfile | undefined {
  const record = loadCurrentUserRecord();
  return record && readOwnProfile(record);
}

/** Reads a user record. Older formats use other field names, and the first one with a value counts. */
export const readOwnProfile = (json: JsonObject): OwnProfile => ({
  id: accountIdOf(json),
  username: textOf(valueIn(json, 'username', 'userName')),
  nickname: textOf(valueIn(json, 'nickname', 'nickName')),
  bio: textOf(valueIn(json, 'bio', 'signature', 'introduction')),
  ...textsIn(json, 'province', 'city', 'address'),
  sex: readGender(valueIn(json, 'sex', 'gender')),
  birthday: readBirthday(valueIn(json, 'birthday', 'birthDate')),
  tags: normalizeProfileTags(readProfileTags(valueIn(json, 'profileTags', 'tags'))),
  pictures: {
    avatar: readPicture(json, 'avatar', 'avatarUrl', 'faceUrl'),
    profileCardCover: readPicture(
      json,
      'profileCardCover',
      'profileCardCoverUrl',
      'profileCover',
      'profileCoverUrl',
    ),
    momentsCover: readPicture(json, 'momentsCover', 'momentsCoverUrl'),
  },
  userLevel: readInt(valueIn(json, 'userLevel'), 1),
  vipLevel: readInt(valueIn(json, 'vipLevel'), 0),
  isPremiumId: readFlagOrNumber(valueIn(json, 'isPremiumId')),
  premiumLevel: textOf(valueIn(json, 'premiumLevel')) || undefined,
});

function readGender(value: unknown): ProfileGender {
  const text = textOf(value).toLowerCase();
  if (text === '0' || text === 'male') return 'male';
  return text === '1' || text === 'female' ? 'female' : 'secret';
}

/** Ignores the time and the time zone, which could change the day. */
function readBirthday(value: unknown): CalendarDay {
  const text = textOf(value);
  if (/^-?\d+$/.test(text)) return Number(text) > 0 ? serverDay(readDateTime(text)) : '';
  return serverDay(readDateTime(text.slice(0, 10)));
}

/** Some responses contain the file id in place of the URL. */
function readPicture(json: JsonObject, kind: ProfileImageKind, ...otherNames: string[]): ProfilePicture {
  const value = valueIn(json, kind, ...otherNames);
  const number = /^\d+$/.test(textOf(value)) ? textOf(value) : '';
  const ossId = textOf(valueIn(json, `${kind}OssId`, `${kind}OssID`)) || number;
  return { url: readWebAddress(value), ossId: ossId || undefined };
}

function readWebAddress(value: unknown): string | undefined {
  if (!isJsonObject(value)) {
    const text = textOf(value);
    return isWebAddress(text) ? text : undefined;
  }
  return ['url', 'downloadUrl', 'originalUrl']
    .map((name) => readWebAddress(valueIn(value, name)))
    .find((address) => address !== undefined);
}

const pictureFolders: Record<ProfileImageKind, string> = {
  avatar: 'profile_avatar',
  profileCardCover: 'profile_cover',
  momentsCover: 'community_cover',
};

/**
 * The props of a `NetworkImageView` for one of the user's own pictures. `url` overrides it during an update.
 * All pages share one cached copy.
 */
export const ownPicture = (
  profile: OwnProfile | undefined,
  kind: ProfileImageKind,
  url = profile?.pictures[kind].url,
) => ({
  url,
  namespace: pictureFolders[kind],
  cacheKey: `user:${profile?.id}:${kind}`,
  scope: 'account' as const,
});

/** Returns why a tag is not allowed. */
export function faultOfTag(tag: string): string | undefined {
  if (/[,，\n\r]/.test(tag)) return '标签不能包含逗号或换行';
  return characterCount(tag) > MAX_TAG_LENGTH ? `单个标签不能超过 ${MAX_TAG_LENGTH} 个字` : undefined;
}

/** Keeps the first valid tags without duplicates. */
export function normalizeProfileTags(tags: readonly string[]): string[] {
  const good = tags.map((tag) => tag.trim()).filter((tag) => tag && !faultOfTag(tag));
  return [...new Set(good)].slice(0, MAX_TAGS);
}

/** Returns the first error in a profile. */
export function validateProfileDraft(draft: ProfileDraft): string | undefined {
  if (!draft.nickname.trim()) return '昵称不能为空';
  const tooLong = texts.find((field) => characterCount(draft[field].trim()) > textLimits[field].limit);
  if (tooLong) return `${textLimits[tooLong].label}不能超过 ${textLimits[tooLong].limit} 个字`;
  return faultOfName(draft.nickname.trim()) ?? draft.tags.map((tag) => faultOfTag(tag.trim())).find(Boolean);
}

const GENDER_CODES: Record<ProfileGender, string> = { male: '0', female: '1', secret: '2' };

const toWireFormat = (draft: ProfileDraft): Record<string, unknown> => ({
  nickname: draft.nickname.trim(),
  sex: GENDER_CODES[draft.sex],
  province: draft.province.trim(),
  city: draft.city.trim(),
  address: draft.address.trim(),
  bio: draft.bio.trim(),
  profileTags: normalizeProfileTags(draft.tags),
  birthday: draft.birthday || undefined,
});

/**
 * Returns only the fields that differ from `before`, so that changes from other devices are kept. Without
 * changes it returns the nickname, because saving a complete profile still earns the reward.
 */
export function buildProfileChangeSet(draft: ProfileDraft, before: ProfileDraft): JsonObject {
  const known = toWireFormat(before);
  const changes = Object.entries(toWireFormat(draft)).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(known[name]),
  );
  return changes.length ? Object.fromEntries(changes) : { nickname: known.nickname };
}

export const draftOf = ({ nickname, bio, province, city, address, sex, birthday, tags }: ProfileDraft) => ({
  nickname,
  bio,
  province,
  city,
  address,
  sex,
  birthday,
  tags,
});

const scope = new SessionScope();

/** Updates the user's record, after any update in progress. */
export const updateProfile = (changes: JsonObject): Promise<void> =>
  scope.inTurn(async () => {
    const user = await callApi('PUT', '/app/user/profile', '更新个人资料', {
      ifLost: 'repeat',
      body: changes,
      read: (data) => requireJsonObject(data, '用户信息格式异常'),
    });
    const id = activeAccountId();
    if (id && id === accountIdOf(user)) changeUserRecord(id, user);
  });

/** Sets the avatar or a cover. */
export const savePicture = (kind: ProfileImageKind, { ossId, url }: ProfilePicture): Promise<void> =>
  updateProfile({ [kind]: ossId ? bareId(ossId) : url });

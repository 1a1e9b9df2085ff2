import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, type JsonObject, readInt, textOf } from '@/core/values/readers';
import { readRelationProfile, type UserProfile } from './user_profile';

const LIFETIME_MS = 12 * 60 * 60_000;
const MAX_ENTRIES = 2000;

type Entries = Record<string, JsonObject>;

const copy = accountCopy('social_follow_overlay_v2', (stored) =>
  isJsonObject(stored) ? withoutExpired(stored) : undefined,
);

/** Caches relations to other users by chat user id, so that reopening a list needs no request. */
export const followOverlayCache = {
  read(imUserIds: readonly string[]): Map<string, UserProfile> {
    const entries = copy.read() ?? {};
    const known = imUserIds.filter((id) => Object.hasOwn(entries, id));
    return new Map(known.map((id) => [id, readRelationProfile({ ...entries[id], imUserId: id })]));
  },

  store(people: readonly UserProfile[]) {
    if (!people.length) return;
    const news = people.map((user) => [user.imUserId, entryOf(user)]);
    copy.keep(withinLimit({ ...copy.read(), ...Object.fromEntries(news) }));
  },

  /** Removes users whose relation has changed. */
  forget(imUserIds: readonly string[]) {
    const entries = copy.read() ?? {};
    if (!imUserIds.some((id) => Object.hasOwn(entries, id))) return;
    const others = Object.entries(entries).filter(([id]) => !imUserIds.includes(id));
    copy.keep(Object.fromEntries(others));
  },
};

const entryOf = ({ id, username, remark, official, ...user }: UserProfile): JsonObject => {
  const { following, followedBy, mutual, blocked, care } = user;
  const standing = { following, followedBy, mutual, blocked, care };
  return { userId: id, username, ...standing, remark: remark ?? null, official, cachedAt: Date.now() };
};

const withoutExpired = (stored: JsonObject): Entries =>
  Object.fromEntries(
    Object.entries(stored).filter((entry): entry is [string, JsonObject] => {
      const [, value] = entry;
      return isJsonObject(value) && !!textOf(value.userId) && ageOf(value) <= LIFETIME_MS;
    }),
  );

const ageOf = ({ cachedAt }: JsonObject) => Date.now() - readInt(cachedAt, 0);

/** Removes the oldest entries first, but close friends and users with a remark last. */
function withinLimit(entries: Entries): Entries {
  const excess = Object.keys(entries).length - MAX_ENTRIES;
  if (excess <= 0) return entries;
  const isDear = ({ remark, care }: JsonObject) => Number(!!remark || care === true);
  const byWorth = Object.entries(entries).sort(
    ([, one], [, other]) => isDear(one) - isDear(other) || ageOf(other) - ageOf(one),
  );
  return Object.fromEntries(byWorth.slice(excess));
}

import { checkGroupResult } from '@/chat_service/chat_errors';
import { activeAccountId } from '@/core/session/active_account';
import { inBatches } from '@/core/values/list_readers';
import { readInt } from '@/core/values/readers';
import { loadUnchanged } from '@/core/values/tasks';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { Profile } from '@/platform/chat_sdk/records';
import { followOverlayCache } from './follow_overlay_cache';
import { type FollowListKind, fetchFollowOverlay, fetchUserPage } from './relation_api';
import { serviceTags } from './service_tags';
import { type FollowStatus, readRelationProfile, type UserProfile } from './user_profile';

/*
 * The lists come from the chat service, and the backend adds the relations. If the chat service fails, the
 * backend provides the lists too.
 */

interface FollowPage {
  rows: UserProfile[];
  /** "" on the last page. */
  nextCursor: string;
}

const BACKEND = 'backend:';
const PAGE_SIZE = 20;
/** The maximum number of users per request. */
export const MAX_BATCH_SIZE = 100;

/** The relation that each list implies. Overrides other data. */
const impliedRelations = {
  following: { following: true },
  followers: { followedBy: true },
  mutual: { following: true, followedBy: true, mutual: true },
  blacklist: { blocked: true },
};

export async function loadFollowPage(kind: FollowListKind, cursor = ''): Promise<FollowPage> {
  if (cursor.startsWith(BACKEND)) return loadBackendPage(kind, readInt(cursor.slice(BACKEND.length), 1));
  try {
    const page = checkGroupResult(await chatSdk.followList(kind, cursor), '加载关注列表');
    const rows = await completeProfiles(page.profiles, impliedRelations[kind]);
    return { rows, nextCursor: page.nextCursor === cursor ? '' : page.nextCursor };
  } catch (error) {
    // Only the first page can fall back to the backend, because the cursors differ.
    if (cursor) throw error;
    return loadBackendPage(kind, 1);
  }
}

export async function loadBlacklist(): Promise<UserProfile[]> {
  try {
    const profiles = checkGroupResult(await chatSdk.blacklist(), '加载黑名单');
    return await completeProfiles(profiles, impliedRelations.blacklist);
  } catch {
    return (await fetchUserPage('blacklist', 1, MAX_BATCH_SIZE)).rows;
  }
}

/** Merges a profile from the chat service into a known user. Fields that only the backend provides are kept. */
const toUserProfile = (told: Profile, known?: UserProfile): UserProfile => ({
  ...(known ?? readRelationProfile({ userId: told.userId })),
  ...looksIn(told),
  imUserId: told.userId,
  remark: known?.remark ?? (told.friendRemark || undefined),
});

/** Converts the visible fields of a chat profile. Empty ones are left out. */
export function looksIn({ nickname, faceUrl, signature }: Profile): Partial<UserProfile> {
  const looks = { nickname, avatar: faceUrl, bio: signature };
  return Object.fromEntries(Object.entries(looks).filter(([, text]) => text));
}

async function loadBackendPage(kind: FollowListKind, pageNum: number): Promise<FollowPage> {
  const { rows, total } = await fetchUserPage(kind, pageNum, PAGE_SIZE);
  return { rows, nextCursor: pageNum * PAGE_SIZE < total ? `${BACKEND}${pageNum + 1}` : '' };
}

/** Adds the relations. Loads only users who are not cached, or whose cached relation contradicts the list. */
async function completeProfiles(
  told: readonly Profile[],
  standing: Partial<FollowStatus>,
): Promise<UserProfile[]> {
  serviceTags.take(told);
  const ids = told.map(({ userId }) => userId).filter(Boolean);
  const known = followOverlayCache.read(ids);
  const missing = ids.filter((id) => !hasRelation(known.get(id), standing));
  for (const user of await fetchRelations(missing)) known.set(user.imUserId, user);
  return told
    .filter(({ userId }) => userId)
    .map((profile) => ({ ...toUserProfile(profile, known.get(profile.userId)), ...standing }));
}

const hasRelation = (user: UserProfile | undefined, standing: Partial<FollowStatus>) =>
  !!user && Object.entries(standing).every(([name, value]) => user[name as keyof FollowStatus] === value);

/** The number of changes to each relation, by either user. */
const relationChanges = new Map<string, number>();
let ownChanges = 0;

export async function fetchRelations(imUserIds: readonly string[]): Promise<UserProfile[]> {
  const account = activeAccountId();
  const found: UserProfile[] = [];
  for (const batch of inBatches(imUserIds, MAX_BATCH_SIZE)) {
    const countChanges = () => batch.reduce((count, id) => count + (relationChanges.get(id) ?? 0), 0);
    const users = await loadUnchanged(() => fetchFollowOverlay(batch), countChanges);
    if (account === activeAccountId()) followOverlayCache.store(users);
    found.push(...users);
  }
  return found;
}

/** Answers to earlier requests are out of date. */
export function outdateRelations(imUserIds: readonly string[]) {
  for (const id of imUserIds) relationChanges.set(id, (relationChanges.get(id) ?? 0) + 1);
  followOverlayCache.forget(imUserIds);
}

/** The user has changed a relation, so lists that are loading are out of date too. */
export function recordOwnChange(imUserId: string) {
  ownChanges++;
  outdateRelations([imUserId]);
}

export const loadSinceOwnChanges = <T>(load: () => Promise<T>): Promise<T> =>
  loadUnchanged(load, () => ownChanges);

import { makeAutoObservable, observable } from 'mobx';
import { FetchOnce } from '@/core/session/fetch_once';
import { SessionScope } from '@/core/session/session_scope';
import { inBatches } from '@/core/values/list_readers';
import { RecordChanges } from '@/core/values/record_changes';
import type { Profile } from '@/platform/chat_sdk/records';
import { followOverlayCache } from './follow_overlay_cache';
import { fetchCloseFriends } from './relation_api';
import {
  fetchRelations,
  loadBlacklist,
  loadFollowPage,
  loadSinceOwnChanges,
  looksIn,
  MAX_BATCH_SIZE,
  outdateRelations,
  recordOwnChange,
} from './relation_lists';
import { serviceTags } from './service_tags';
import type { FollowStatus, UserProfile } from './user_profile';

/** Changes to a user's profile or relation, by chat user id. */
export const userChanges = new RecordChanges<UserProfile>();

/** The known users and their relations to the signed-in user. */
class SocialRelationsService {
  /** By chat user id. */
  private readonly people = observable.map<string, UserProfile>({}, { deep: false });
  private mutualIds: readonly string[] = [];
  private blockedIds: readonly string[] = [];
  private closeIds: readonly string[] = [];
  /** Includes users whom the backend does not know, such as the platform's own senders. */
  private readonly asked = new FetchOnce((ids) => this.ask(ids));
  private readonly scope = new SessionScope(() => {
    this.people.clear();
    this.asked.clear();
    this.mutualIds = this.blockedIds = this.closeIds = [];
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Mutual followers, latest first. */
  get mutualFollows(): readonly UserProfile[] {
    return this.named(this.mutualIds);
  }

  get blacklist(): readonly UserProfile[] {
    return this.named(this.blockedIds);
  }

  /** "密友", latest first. */
  get closeFriends(): readonly UserProfile[] {
    return this.named(this.closeIds);
  }

  /** The remarks that the user has given others, by account id. */
  get remarks(): ReadonlyMap<string, string> {
    return new Map([...this.people.values()].flatMap(({ id, remark }) => (remark ? [[id, remark]] : [])));
  }

  /** Returns a known user without a request. */
  findRelation(imUserId: string): UserProfile | undefined {
    return this.people.get(imUserId);
  }

  /** Reloads the three lists. A list that fails to load stays as it was, and the call fails. */
  async loadRelationships(): Promise<void> {
    await Promise.all([
      this.loadList('mutual', this.loadMutualFollows, (ids) => {
        this.mutualIds = ids;
      }),
      this.loadList('blocked', loadBlacklist, (ids) => {
        this.blockedIds = ids;
      }),
      this.loadCloseFriends(),
    ]);
  }

  loadCloseFriends(): Promise<unknown> {
    return this.loadList('close', fetchCloseFriends, (ids) => {
      this.closeIds = ids;
    });
  }

  /** Loads the relations of unknown users. Does nothing for those already known or requested. */
  async resolveRelations(imUserIds: readonly string[]): Promise<void> {
    const ids = imUserIds.filter((id) => !this.people.has(id));
    this.learn([...followOverlayCache.read(ids).values()]);
    await this.asked.request(ids);
  }

  /** Updates names and avatars from chat profiles. */
  takeLooks(profiles: readonly Profile[]) {
    serviceTags.take(profiles);
    for (const profile of profiles) this.tell(profile.userId, looksIn(profile));
  }

  /** Reloads the relations of these users, or of all known ones, after an event without details. */
  async refreshRelations(imUserIds: readonly string[] = [...this.people.keys()]): Promise<void> {
    outdateRelations(imUserIds);
    const known = imUserIds.filter((id) => this.people.has(id));
    this.asked.forget(known);
    for (const ids of inBatches(known, MAX_BATCH_SIZE)) await this.asked.request(ids);
  }

  /** Called after the backend has accepted a change. */
  change(imUserId: string, news: Partial<UserProfile>) {
    recordOwnChange(imUserId);
    this.mutualIds = withMember(this.mutualIds, imUserId, news.mutual);
    this.blockedIds = withMember(this.blockedIds, imUserId, news.blocked);
    this.closeIds = withMember(this.closeIds, imUserId, news.care);
    this.tell(imUserId, news);
  }

  private tell(imUserId: string, news: Partial<UserProfile>) {
    const known = this.people.get(imUserId);
    if (known) this.people.set(imUserId, { ...known, ...news });
    userChanges.notify(imUserId, news);
  }

  private loadList(key: string, load: () => Promise<UserProfile[]>, show: (ids: string[]) => void) {
    return this.scope.reload(
      key,
      () => loadSinceOwnChanges(load),
      (users) => show(this.learn(users)),
    );
  }

  /** The first load shows each page as it arrives, because there may be thousands of friends. */
  private async loadMutualFollows(): Promise<UserProfile[]> {
    const isFirst = !this.mutualIds.length;
    const found = new Map<string, UserProfile>();
    let cursor = '';
    do {
      const { rows, nextCursor } = await this.scope.within(loadFollowPage('mutual', cursor));
      for (const user of rows) if (!found.has(user.imUserId)) found.set(user.imUserId, user);
      if (isFirst) {
        this.learn(rows);
        this.mutualIds = [...found.keys()];
      }
      cursor = nextCursor;
    } while (cursor);
    return [...found.values()];
  }

  private async ask(imUserIds: readonly string[]) {
    const found = await this.scope.within(fetchRelations(imUserIds));
    this.learn(found);
    // The response has no names or avatars worth copying, only the relation.
    for (const user of found) userChanges.notify(user.imUserId, relationOf(user));
  }

  /** Merges new data into the known users without losing fields. */
  private learn(users: readonly UserProfile[]): string[] {
    for (const user of users) {
      const known = this.people.get(user.imUserId);
      // If both ids are equal, the backend does not know the relation.
      const standing = user.id === user.imUserId ? known : undefined;
      const looks = {
        nickname: user.nickname || (known?.nickname ?? ''),
        avatar: user.avatar ?? known?.avatar,
        bio: user.bio ?? known?.bio,
      };
      this.people.set(user.imUserId, { ...user, ...standing, ...looks });
    }
    return users.map(({ imUserId }) => imUserId);
  }

  private named = (ids: readonly string[]) => ids.flatMap((id) => this.people.get(id) ?? []);
}

export const socialRelations = new SocialRelationsService();

const relationOf = ({ following, followedBy, mutual, blocked, remark, care }: UserProfile): FollowStatus => ({
  following,
  followedBy,
  mutual,
  blocked,
  remark,
  care,
});

/** Adds new members at the top. Without a change the list stays the same object. */
const withMember = (ids: readonly string[], id: string, isMember = ids.includes(id)): readonly string[] => {
  if (ids.includes(id) === isMember) return ids;
  return isMember ? [id, ...ids] : ids.filter((other) => other !== id);
};

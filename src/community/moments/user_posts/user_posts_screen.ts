import { makeAutoObservable } from 'mobx';
import { resolveDisplayName } from '@/community/feed/post_card/author';
import type { Moment } from '@/community/records';
import { isCurrentUser, loadCurrentUserRecord, loadOwnDisplayInfo } from '@/core/session/current_user';
import { textOf } from '@/core/values/readers';
import { gameCatalogue } from '@/games/game_catalogue';
import { imageCatalogue, pickDefaultCover } from '@/people/image_catalogue';
import { queryUserWithRelation } from '@/people/user_api';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';
import { fetchUserMoments, momentChanges, searchUserMoments } from '../../community_api';

export interface UserPostsParams {
  /** Without either id, the page shows the signed-in user. */
  userId?: string;
  /** The public "ID", if `userId` is unknown. */
  publicUserId?: string;
  title?: string;
  /** Shown until the user has loaded. */
  name?: string;
}

const PAGE_SIZE = 20;

/** The moments of one user below their cover. */
export class UserPostsScreen {
  readonly list: PagedList<Moment>;
  private owner: UserProfile | undefined;
  private readonly userId: string;
  private readonly publicUserId: string;

  constructor(
    readonly scope: ScreenScope,
    private readonly params: UserPostsParams,
  ) {
    this.userId = params.userId?.trim() ?? '';
    this.publicUserId = params.publicUserId?.trim() ?? '';
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.list = new PagedList(scope, this.loadPage, ({ id }) => id);
  }

  load() {
    this.list.follow(momentChanges);
    gameCatalogue.prepare();
    void imageCatalogue.prepare('momentsCover');
    void this.loadOwner();
    return this.list.refresh();
  }

  refresh = () => Promise.all([this.list.refresh(), this.loadOwner()]);

  get isOwn() {
    const { userId: id, publicUserId: username } = this;
    return (!id && !username) || isCurrentUser({ id, username });
  }

  /** Falls back to the known name until the user has loaded. */
  get name(): string {
    const { owner, isOwn, params } = this;
    const known = isOwn ? loadOwnDisplayInfo().nickname : params.name?.trim();
    return resolveDisplayName(this.ownerId, owner ? userDisplayName(owner) : known || '');
  }

  get bio(): string {
    return this.owner?.bio ?? (this.isOwn ? textOf(loadCurrentUserRecord()?.bio) : '');
  }

  get avatar() {
    return (
      this.owner?.avatar ?? (this.isOwn ? loadOwnDisplayInfo().avatar : this.list.rows[0]?.userAvatarUrl)
    );
  }

  get ownerId(): string {
    const own = this.isOwn ? textOf(loadCurrentUserRecord()?.id) : '';
    return this.owner?.id || this.userId || own;
  }

  /** The user's cover, which may be the number of a preset. Without one, a preset that depends on the user's id. */
  get coverUrl(): string | undefined {
    const pool = imageCatalogue.imagesOf('momentsCover') ?? [];
    const chosen = this.owner?.momentsCover?.trim() ?? '';
    if (!this.owner) return undefined;
    if (!chosen) return pickDefaultCover(pool, this.ownerId)?.url;
    return /^\d+$/.test(chosen) ? pool.find(({ ossId }) => ossId === chosen)?.url : chosen;
  }

  private loadPage(pageNum: number) {
    return this.publicUserId
      ? searchUserMoments(this.publicUserId, PAGE_SIZE, pageNum)
      : fetchUserMoments(this.userId, pageNum);
  }

  private loadOwner() {
    const who = this.publicUserId ? { username: this.publicUserId } : { id: this.ownerId };
    return this.scope.latest(
      'owner',
      () => queryUserWithRelation(who),
      (owner) => {
        this.owner = owner;
      },
    );
  }
}

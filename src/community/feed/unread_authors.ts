import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { accountCopy } from '@/core/storage/device_copy';
import { readObjects } from '@/core/values/list_readers';
import { push } from '@/ui_kit/navigation';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchUnreadAuthors, markAllAuthorsRead } from '../community_api';
import { communityUnread } from '../community_unread';
import { readUnreadAuthor, type UnreadAuthor } from '../records';

const copy = accountCopy<readonly UnreadAuthor[]>('community_unread_authors_v1', (stored) =>
  readObjects(stored, readUnreadAuthor),
);
/** After a reload, the stored authors appear with the stored feed, which they would shift later. */
const unreadAtStart = () => (communityUnread.authorCount === undefined && copy.read()) || [];

/**
 * The followed users with unread moments, in a strip above the feed. Showing or hiding the strip shifts the feed, so it
 * waits until the user changes the tab, pulls to refresh or marks all as read.
 */
export class UnreadAuthors {
  /** The authors in the strip. Undefined while they are loading. */
  shown: readonly UnreadAuthor[] | undefined = [];
  private unread: readonly UnreadAuthor[] = unreadAtStart();

  constructor(
    private readonly scope: ScreenScope,
    private readonly isFeedEmpty: () => boolean,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.scope.latest('authors', fetchUnreadAuthors, this.update);
  }

  private update(unread: readonly UnreadAuthor[]) {
    this.unread = unread;
    copy.keep(unread);
    const shiftsFeed = this.shown && this.shown.length > 0 !== unread.length > 0;
    if (!shiftsFeed || this.isFeedEmpty()) this.shown = unread;
  }

  /** Called when the user comes from another tab. */
  visit() {
    this.shown = this.unread.length || !communityUnread.authorCount ? this.unread : undefined;
    void this.load();
  }

  async refresh() {
    await this.load();
    this.shown = this.unread;
  }

  /** Authors without unread moments stay in the strip if it would be empty without them. */
  hasNews({ userId }: UnreadAuthor) {
    return this.unread.some((author) => author.userId === userId);
  }

  async open({ userId, name }: UnreadAuthor) {
    if (!userId) return;
    await push(pages.userPosts, { userId, title: '他的动态', name });
    this.update(this.unread.filter((author) => author.userId !== userId));
  }

  async markAllRead() {
    const count = this.shown?.length;
    const whose = count ? ` ${count} 位关注对象的更新` : '所有更新';
    const isSure = await showConfirmDialog({
      title: '全部标记已读',
      message: `将把${whose}标记为已读，清空后无法恢复未读状态。`,
      confirmLabel: '标记已读',
    });
    if (!isSure || !(await this.scope.succeeds('read', markAllAuthorsRead))) return;
    this.update([]);
    this.shown = [];
    await communityUnread.refreshNoticeCounts().catch(() => undefined);
  }
}

import { makeAutoObservable, observable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';
import { fetchInteractionNotices, markNoticeRead, markNoticesRead } from '../community_api';
import type { InteractionNotice } from '../records';

/** Likes and comments on the user's moments. */
export class InteractionNoticesScreen {
  readonly list: PagedList<InteractionNotice>;
  /** The mode for marking several notices as read. */
  isManaging = false;
  readonly selected = observable.set<string>();

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.list = new PagedList(scope, fetchInteractionNotices, ({ id }) => id);
  }

  load() {
    return this.list.refresh();
  }

  get unreadIds(): string[] {
    return this.list.rows.filter(({ isRead }) => !isRead).map(({ id }) => id);
  }

  get isAllSelected() {
    return this.selected.size > 0 && this.unreadIds.every((id) => this.selected.has(id));
  }

  get action(): string | undefined {
    if (!this.isManaging) return this.unreadIds.length ? '管理' : undefined;
    return this.selected.size ? `已读(${this.selected.size})` : '完成';
  }

  act() {
    if (this.scope.isBusy('read')) return;
    if (this.isManaging && this.selected.size) void this.markSelected();
    else this.manage(!this.isManaging);
  }

  manage(isManaging: boolean) {
    this.isManaging = isManaging;
    this.selected.clear();
  }

  toggleAll() {
    if (this.scope.isBusy('read')) return;
    this.selected.replace(this.isAllSelected ? [] : this.unreadIds);
  }

  tap(notice: InteractionNotice) {
    if (!this.isManaging) return this.open(notice);
    if (this.scope.isBusy('read')) return;
    if (!this.selected.delete(notice.id)) this.selected.add(notice.id);
  }

  /** Opens the moment even if the notice cannot be marked as read. */
  private open({ id, momentId, isRead }: InteractionNotice) {
    if (!isRead) {
      markNoticeRead(id).then(
        () => this.showRead([id]),
        () => undefined,
      );
    }
    if (momentId) void push(pages.moment, { momentId });
  }

  private async markSelected() {
    const ids = [...this.selected];
    const done = `已标记 ${ids.length} 条为已读`;
    if (!(await this.scope.succeeds('read', () => markNoticesRead(ids), { done }))) return;
    this.showRead(ids);
    this.manage(false);
  }

  private showRead(ids: readonly string[]) {
    const isIt = new Set(ids);
    this.list.change(this.list.rows.map((row) => (isIt.has(row.id) ? { ...row, isRead: true } : row)));
  }
}

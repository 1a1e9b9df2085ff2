import { makeAutoObservable } from 'mobx';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import { loadReadMembers } from '@/chat_service/message_operations';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { PagedList, type ScreenScope } from '@/ui_kit/screen_model';

/** Who has read an own message in a group, and who has not. */
export class ReadReceiptScreen {
  showsRead: boolean;
  private readonly read: PagedList<GroupMember>;
  private readonly unread: PagedList<GroupMember>;

  constructor(
    readonly scope: ScreenScope,
    readonly message: ChatMessage,
  ) {
    this.showsRead = message.unreadCount < 1;
    this.read = this.listOf(true);
    this.unread = this.listOf(false);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get members() {
    return this.showsRead ? this.read : this.unread;
  }

  load() {
    return this.members.refresh();
  }

  /** What a tab has loaded stays. */
  show(read: boolean) {
    this.showsRead = read;
    if (!this.members.isLoaded && !this.members.isRefreshing) void this.load();
  }

  private listOf(hasRead: boolean) {
    let next = 0;
    const loadPage = async (pageNum: number) => {
      const page = await loadReadMembers(this.message, hasRead, pageNum === 1 ? 0 : next);
      next = page.nextSeq;
      return { rows: page.members, total: page.finished ? 0 : Number.POSITIVE_INFINITY };
    };
    return new PagedList(this.scope, loadPage, ({ userId }) => userId);
  }
}

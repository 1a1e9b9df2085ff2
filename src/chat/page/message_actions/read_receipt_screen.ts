import { makeAutoObservable } from 'mobx';
import type { GroupMember } from '@/chat_service/groups/group_reads';
import { loadReadMembers } from '@/chat_service/message_operations';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { PagedList, pagesByCursor, type ScreenScope } from '@/ui_kit/screen_model';

/** The group members who have read an own message, and those who have not. */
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

  /** Loads a tab once. */
  show(read: boolean) {
    this.showsRead = read;
    void this.members.ensureLoaded();
  }

  private listOf(hasRead: boolean) {
    const load = async (from?: number) => {
      const { members, nextSeq, finished } = await loadReadMembers(this.message, hasRead, from);
      return { rows: members, nextCursor: finished ? undefined : nextSeq };
    };
    return new PagedList(this.scope, pagesByCursor(load), ({ userId }) => userId);
  }
}

import { makeAutoObservable } from 'mobx';
import { openUserCard } from '@/chat/page/chat_page/person_pages';
import type { GroupMember } from '@/chat/service/group_reads';
import { PeopleInSight } from '@/chat/service/social/people_in_sight';
import type { PagedList, ScreenScope } from '@/ui_kit/screen_model';
import { groupMemberList, memberName } from '../group_members';
import { byRank, canManageMember } from '../group_service/group_rights';
import { OpenGroup } from '../open_group';
import { manageMember } from './member_actions';

/** All members of a group, to look for one and to act on him. */
export class GroupMembersScreen {
  search = '';
  readonly group: OpenGroup;
  readonly members: PagedList<GroupMember>;
  readonly people: PeopleInSight;

  constructor(
    readonly scope: ScreenScope,
    groupId: string,
    close: () => void,
  ) {
    this.members = groupMemberList(scope, groupId);
    this.group = new OpenGroup(scope, groupId, { onChange: this.members.refresh, onGone: close });
    this.people = new PeopleInSight(scope, 50);
    makeAutoObservable(
      this,
      { scope: false, group: false, members: false, people: false },
      { autoBind: true },
    );
  }

  load() {
    // Whoever looks for somebody means all members, not only those who were scrolled to.
    this.scope.listen(
      () => this.isSearching,
      (isSearching) => isSearching && void this.members.loadMore(),
    );
    return Promise.all([this.group.load(), this.members.refresh()]);
  }

  get shown(): readonly GroupMember[] {
    const words = this.search.trim().toLowerCase();
    return byRank(this.members.rows.filter((member) => memberName(member).toLowerCase().includes(words)));
  }

  get title(): string {
    const count = Math.max(this.group.info?.memberCount ?? 0, this.members.rows.length);
    return count ? `群成员（${count}）` : '群成员';
  }

  type(words: string) {
    this.search = words;
  }

  open(member: GroupMember) {
    const { info } = this.group;
    if (info && canManageMember(info, member)) void manageMember(this.scope, info, member);
    else void openUserCard(member.userId);
  }

  /** There are more members among whom the words may fit, and nobody asks for them yet. */
  private get isSearching(): boolean {
    const { hasMore, isLoaded, isLoadingMore, moreFailure } = this.members;
    return !!this.search.trim() && isLoaded && hasMore && !isLoadingMore && !moreFailure;
  }
}

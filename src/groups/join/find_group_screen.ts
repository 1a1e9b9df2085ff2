import { makeAutoObservable } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { isGroupJoined } from '../group_service/group_admission';
import { resolveGroup } from '../group_service/group_api';
import type { GroupListItem } from '../group_service/group_records';

const NOT_FOUND = '没有找到这个群';

/** Finds a group by its number. */
export class FindGroupScreen {
  /** The number that the current result belongs to. */
  private searchedNo = '';
  private group: GroupListItem | undefined;

  constructor(
    readonly scope: ScreenScope,
    public groupNo: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.search();
  }

  get isSearching() {
    return this.scope.isBusy('search');
  }

  get found() {
    return this.isOutcome ? this.group : undefined;
  }

  get message(): string | undefined {
    if (!this.isOutcome || this.found) return undefined;
    const failure = this.scope.failure('search');
    return !failure || failure.includes('群不存在') ? NOT_FOUND : failure;
  }

  type(text: string) {
    this.groupNo = text;
    if (!this.isSearching) return;
    this.scope.cancel('search');
    this.searchedNo = '';
  }

  async search() {
    const groupNo = this.groupNo.trim();
    if (!groupNo) return;
    this.searchedNo = groupNo;
    this.group = undefined;
    await this.scope.latest(
      'search',
      () => findGroup(groupNo),
      (group) => {
        this.group = group;
      },
    );
  }

  private get isOutcome() {
    return this.searchedNo !== '' && this.searchedNo === this.groupNo.trim() && !this.isSearching;
  }
}

/** Also checks the membership, which decides the button's label. */
async function findGroup(groupNo: string): Promise<GroupListItem | undefined> {
  const group = await resolveGroup(groupNo);
  if (group) await isGroupJoined(group.imGroupId).catch(() => false);
  return group;
}

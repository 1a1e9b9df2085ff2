import { makeAutoObservable } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { isGroupJoined } from '../group_service/group_admission';
import { resolveGroup } from '../group_service/group_api';
import type { GroupListItem } from '../group_service/group_records';

const NOT_FOUND = '没有找到这个群';

/** Finds a group by the number that others have told. */
export class FindGroupScreen {
  found: GroupListItem | undefined;
  private isMissing = false;

  constructor(
    readonly scope: ScreenScope,
    public groupNo: string,
  ) {
    this.groupNo = groupNo.trim();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.search();
  }

  get isSearching() {
    return this.scope.isBusy('search');
  }

  get message(): string | undefined {
    const failure = this.scope.failure('search');
    return this.isMissing || failure?.includes('群不存在') ? NOT_FOUND : failure;
  }

  type(text: string) {
    this.groupNo = text;
  }

  async search() {
    const groupNo = this.groupNo.trim();
    if (!groupNo || this.isSearching) return;
    this.show(undefined, false);
    await this.scope.latest(
      'search',
      () => findGroup(groupNo),
      (group) => this.show(group, !group),
    );
  }

  private show(group: GroupListItem | undefined, isMissing: boolean) {
    this.found = group;
    this.isMissing = isMissing;
  }
}

/** Whether the user is in it is known before the button appears. */
async function findGroup(groupNo: string): Promise<GroupListItem | undefined> {
  const group = await resolveGroup(groupNo);
  if (group) await isGroupJoined(group.imGroupId).catch(() => false);
  return group;
}

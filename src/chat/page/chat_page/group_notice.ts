import { makeAutoObservable, observable } from 'mobx';
import { loadGroupDetail } from '@/groups/group_service/group_details';
import { reconcileGroupText } from '@/groups/group_service/group_texts';
import { markPlace } from '@/ui_kit/navigation';
import { showTextDetail } from '@/ui_kit/overlays/text_detail';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** Until the app starts anew. A notice that changes shows again. */
const dismissed = observable.set<string>();

/** What the group's owner wants everybody to know. */
export class GroupNotice {
  constructor(
    private readonly scope: ScreenScope,
    private readonly groupId: string,
    private readonly told: () => string,
  ) {
    makeAutoObservable<GroupNotice, 'scope' | 'groupId' | 'told'>(
      this,
      { scope: false, groupId: false, told: false },
      { autoBind: true },
    );
  }

  /** "" when there is none, or the user has put it away. */
  get text(): string {
    const text = this.told().trim();
    return dismissed.has(this.key(text)) ? '' : text;
  }

  dismiss() {
    dismissed.add(this.key(this.text));
  }

  /** The chat service cuts long texts off. */
  async open() {
    const shown = this.text;
    const isStillHere = markPlace();
    const detail = shown.endsWith('…')
      ? await this.scope.act('notice', () => loadGroupDetail(this.groupId))
      : undefined;
    if (!isStillHere()) return;
    const text = reconcileGroupText(detail?.notification, shown);
    await showTextDetail({ title: '群公告', subtitle: '所有成员可见', text });
  }

  private key = (text: string) => `${this.groupId}|${text}`;
}

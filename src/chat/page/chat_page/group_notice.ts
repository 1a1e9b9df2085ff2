import { makeAutoObservable, observable } from 'mobx';
import { callApi, requireJsonObject } from '@/core/network';
import { textOf } from '@/core/values/readers';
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
    const preview = this.text;
    const whole = preview.endsWith('…')
      ? await this.scope.act('notice', () => fetchGroupNotice(this.groupId))
      : preview;
    const isSame = whole?.startsWith(preview.slice(0, -1));
    await showTextDetail({ title: '群公告', subtitle: '所有成员可见', text: (isSame && whole) || preview });
  }

  private key = (text: string) => `${this.groupId}|${text}`;
}

const fetchGroupNotice = (imGroupId: string): Promise<string> =>
  callApi('GET', '/app/group/detail', '加载群资料', {
    query: { imGroupId },
    read: (data) => textOf(requireJsonObject(data).notification),
  });

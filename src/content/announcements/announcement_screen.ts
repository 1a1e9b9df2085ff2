import { makeAutoObservable } from 'mobx';
import { formatDateTime } from '@/core/values/times';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { showCachedThenFresh } from '../published';
import type { AnnouncementDetail } from './announcement';
import { announcementService } from './announcement_api';
import { htmlToPlainText } from './html_to_plain_text';

export class AnnouncementScreen {
  detail: AnnouncementDetail | undefined;

  constructor(
    readonly scope: ScreenScope,
    private readonly id: string,
    private readonly givenTitle: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get title() {
    return this.detail?.title || this.givenTitle.trim();
  }

  get isLoading() {
    return this.scope.isBusy('detail');
  }

  load() {
    return showCachedThenFresh(this.scope, 'detail', announcementService.detail(this.id), (detail) => {
      this.detail = detail;
    });
  }

  async copy() {
    const { title, detail } = this;
    const parts = [title, formatDateTime(detail?.publishTime), htmlToPlainText(detail?.contentHtml ?? '')];
    const text = parts.filter(Boolean).join('\n\n');
    if (text) await copyTextWithToast(text, '已复制公告内容');
    else showWarningToast('内容还没加载完成');
  }
}

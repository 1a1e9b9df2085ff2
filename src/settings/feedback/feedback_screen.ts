import { makeAutoObservable } from 'mobx';
import { getAppInfo } from '@/platform/device';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import { photoRules, type StoredPicture, type UploadRules } from '@/ui_kit/files/upload_entry';
import { openDraft } from '@/ui_kit/inputs/form_draft';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import {
  cachedServiceContacts,
  fetchServiceContacts,
  type ServiceContactInfo,
} from '../about/service_contact';
import { type FeedbackRecord, fetchFeedbackHistory, submitFeedbackRequest } from './feedback_api';

export const MAX_IMAGES = 6;
/** Feedback sends URLs, so the file ids are not checked. */
const rules: UploadRules = { maxBytes: photoRules.maxBytes, tooLarge: photoRules.tooLarge };

interface Written {
  content: string;
  contact: string;
  pictures: readonly StoredPicture[];
}

export class FeedbackScreen {
  readonly draft = openDraft<Written>('feedback', { content: '', contact: '', pictures: [] });
  readonly pictures: FormPictures;
  history: readonly FeedbackRecord[] | undefined;
  private service: Pick<ServiceContactInfo, 'feedbackDisabled' | 'feedbackTips'>;

  constructor(
    readonly scope: ScreenScope,
    tips: string,
  ) {
    this.service = cachedServiceContacts() ?? { feedbackDisabled: false, feedbackTips: tips };
    this.pictures = new FormPictures(
      scope,
      {
        label: '反馈图片',
        maxCount: () => MAX_IMAGES,
        rules,
        failed: '有图片上传失败，点击图片重试',
      },
      this.draft,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    await Promise.all([
      this.scope.latest('service', fetchServiceContacts, (service) => {
        this.service = service;
      }),
      this.scope.latest('history', fetchFeedbackHistory, ({ rows }) => {
        this.history = rows;
      }),
    ]);
  }

  get historyFailure() {
    return this.scope.failure('history');
  }

  get isLoadingHistory() {
    return !this.history && this.scope.isBusy('history');
  }

  get isClosed() {
    return this.service.feedbackDisabled;
  }

  get tips() {
    return this.service.feedbackTips;
  }

  get isSubmitting() {
    return this.draft.isSending;
  }

  async submit() {
    if (this.isClosed) return showWarningToast(this.tips || '反馈通道暂时关闭');
    if (!this.draft.values.content.trim()) return showWarningToast('请填写反馈内容');
    if (!(await this.pictures.requireIds())) return;
    const { content, contact } = this.draft.values;
    const feedback = {
      content: content.trim(),
      contact: contact.trim(),
      imageUrls: this.pictures.stored.map(({ url }) => url),
    };
    const send = async () => submitFeedbackRequest(await getAppInfo(), feedback);
    await this.draft.send(send, { done: '反馈已提交，我们会认真查看' });
    // Also after a failure: an earlier attempt may have arrived.
    await this.load();
  }
}

import { makeAutoObservable } from 'mobx';
import { accountCopy } from '@/core/storage/device_copy';
import { AppError } from '@/core/values/errors';
import { exactTextOf, objectOf } from '@/core/values/readers';
import { getAppInfo } from '@/platform/device';
import type { LocalFile } from '@/platform/files';
import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { photoRules, UploadEntry, type UploadRules } from '@/ui_kit/files/upload_entry';
import { showErrorToast, showInfoToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import {
  cachedServiceContacts,
  fetchServiceContacts,
  type ServiceContactInfo,
} from '../about/service_contact';
import { type FeedbackRecord, fetchFeedbackHistory, submitFeedbackRequest } from './feedback_api';

export const MAX_IMAGES = 6;
/** Feedback names its pictures by their address, so any id will do. */
const rules: UploadRules = { maxBytes: photoRules.maxBytes, tooLarge: photoRules.tooLarge };

const NOTHING_TYPED = { content: '', contact: '' };

/** What was written stays until it is sent, also when the phone ends the app meanwhile. */
const typedCopy = accountCopy('feedback_unsent_v1', (stored) => {
  const { content, contact } = objectOf(stored);
  return { content: exactTextOf(content), contact: exactTextOf(contact) };
});

export class FeedbackScreen {
  typed = typedCopy.read() ?? NOTHING_TYPED;
  images: readonly UploadEntry[] = [];
  history: readonly FeedbackRecord[] | undefined;
  private service: Pick<ServiceContactInfo, 'feedbackDisabled' | 'feedbackTips'>;

  constructor(
    readonly scope: ScreenScope,
    tips: string,
  ) {
    this.service = cachedServiceContacts() ?? { feedbackDisabled: false, feedbackTips: tips };
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    scope.listen(() => this.typed, typedCopy.keep);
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
    // Without a history the failure stands in its place.
    if (this.history && this.historyFailure) showErrorToast(this.historyFailure);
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
    return this.scope.isBusy('submit');
  }

  type(change: Partial<typeof NOTHING_TYPED>) {
    this.typed = { ...this.typed, ...change };
  }

  async addImages() {
    const maxCount = MAX_IMAGES - this.images.length;
    if (this.isSubmitting || maxCount <= 0) return;
    const picked = await openResourcePicker(this.scope, { maxCount, imageQuality: 88 });
    if (picked.status !== 'selected') return reportPickFailure(picked, '反馈图片');
    const fitting = picked.items.map(({ file }) => file).filter(isNotTooLarge);
    this.images = [...this.images, ...fitting.map((file) => new UploadEntry(file))].slice(0, MAX_IMAGES);
  }

  removeImage(index: number) {
    if (!this.isSubmitting && !this.images[index]?.uploading) this.images = this.images.toSpliced(index, 1);
  }

  retryImage(index: number) {
    if (!this.isSubmitting) void this.images[index]?.upload(rules);
  }

  async submit() {
    const content = this.typed.content.trim();
    if (this.isClosed) return showWarningToast(this.tips || '反馈通道暂时关闭');
    if (!content) return showWarningToast('请填写反馈内容');
    if (this.images.some(({ uploading }) => uploading)) return showInfoToast('图片上传中，请稍候');
    const isSent = await this.scope.act('submit', () => this.send(content), {
      done: '反馈已提交，我们会认真查看',
    });
    if (!isSent) return;
    this.typed = NOTHING_TYPED;
    this.images = [];
    await this.load();
  }

  /** The pictures go first, one by one; those that arrived are not sent again. */
  private async send(content: string) {
    for (const image of this.images) {
      if (!(await image.upload(rules))) throw new AppError('有图片上传失败，点击图片重试');
    }
    const imageUrls = this.images.flatMap(({ stored }) => stored?.url ?? []);
    await submitFeedbackRequest(await getAppInfo(), {
      content,
      contact: this.typed.contact.trim(),
      imageUrls,
    });
    return true;
  }
}

function isNotTooLarge({ name, size }: LocalFile) {
  const fits = size <= rules.maxBytes;
  if (!fits) showWarningToast(`${name} 超过 5MB`);
  return fits;
}

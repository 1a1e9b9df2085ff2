import { makeAutoObservable } from 'mobx';
import { ApiError } from '@/core/network';
import { AppError } from '@/core/values/errors';
import { gameCatalogue } from '@/games/game_catalogue';
import type { LocalFile } from '@/platform/files';
import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { UploadEntry, type UploadRules } from '@/ui_kit/files/upload_entry';
import { showInfoToast, showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type CropOptions, openImageCrop } from '@/ui_kit/viewers';
import { type Badge, canApply, isPhotoBadge } from './badge_records';
import { badgeService } from './badge_service';
import { type BadgeFormField, isGameField, optionsFor, readBadgeFormFields } from './form_fields';

const MAX_BYTES = 5 * 1024 * 1024;

const uploadRules: UploadRules = {
  maxBytes: MAX_BYTES,
  tooLarge: '单张凭证图片不能超过 5MB',
  checkId: (ossId) => {
    if (!/^\d+$/.test(ossId)) throw new ApiError('上传接口返回的 ossId 格式异常');
  },
};

const ownPhotoCrop: CropOptions = {
  aspectRatio: 1,
  outputWidth: 1280,
  fileNamePrefix: 'avatar_evidence',
  title: '裁切认证图片',
  hint: '拖动或双指缩放，保留清晰完整的本人头像',
};

/** An application for a badge while it is written. Its photos are sent together with it. */
export class BadgeApplicationScreen {
  readonly fields: readonly BadgeFormField[];
  /** By the keys of the fields. */
  answers: Readonly<Record<string, string>> = {};
  photos: readonly UploadEntry[];

  constructor(
    readonly scope: ScreenScope,
    readonly badge: Badge,
    private readonly close: (isSent: boolean) => void,
  ) {
    this.fields = readBadgeFormFields(badge.applicationSchema);
    const approved = isPhotoBadge(badge) ? badge.approvedPhotos : [];
    this.photos = approved.map(({ id, url }) => new UploadEntry(undefined, { ossId: id, url, fileName: '' }));
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    if (this.fields.some(({ key }) => isGameField(key))) {
      gameCatalogue.prepare();
    }
  }

  get isSubmitting() {
    return this.scope.isBusy('submit');
  }

  get photoLimit() {
    return Math.max(this.badge.evidenceMinCount, this.badge.evidenceMaxCount);
  }

  answer({ key }: BadgeFormField, text: string) {
    this.answers = { ...this.answers, [key]: text };
  }

  /** Choices that were made among the options of another value go with it. */
  choose(field: BadgeFormField, value: string) {
    if (value === this.answers[field.key]) return;
    const outdated = this.fields.filter(({ dependsOn }) => dependsOn === field.key);
    const cleared = Object.fromEntries(outdated.map(({ key }) => [key, '']));
    this.answers = { ...this.answers, ...cleared, [field.key]: value };
  }

  async addPhotos() {
    const free = this.photoLimit - this.photos.length;
    if (free <= 0) return showWarningToast(`最多上传 ${this.photoLimit} 张凭证`);
    const picked = await openResourcePicker(this.scope, { maxCount: free, imageQuality: 88 });
    if (!picked.items.length) return reportPickFailure(picked, '凭证图片');
    const added: UploadEntry[] = [];
    for (const { file } of picked.items) {
      const photo = isPhotoBadge(this.badge) ? await openImageCrop(file, ownPhotoCrop) : file;
      if (photo && (await isUsable(photo))) added.push(new UploadEntry(photo));
    }
    this.photos = [...this.photos, ...added];
  }

  retryPhoto(index: number) {
    return this.photos[index]?.upload(uploadRules);
  }

  removePhoto(index: number) {
    if (!this.photos[index]?.uploading) this.photos = this.photos.toSpliced(index, 1);
  }

  /** What is still missing, as a text for the user. */
  get problem(): string | undefined {
    for (const field of this.fields.filter(({ required }) => required)) {
      const { key, label, type } = field;
      if (!this.answers[key]?.trim()) return `请填写${label}`;
      if (type === 'select' && !optionsFor(field, this.answers).length) return `${label}暂时没有可选项`;
    }
    const { evidenceMinCount } = this.badge;
    return this.photos.length < evidenceMinCount ? `请至少上传 ${evidenceMinCount} 张凭证图片` : undefined;
  }

  submit() {
    return this.scope.act('submit', async () => {
      const { badge, problem } = this;
      if (!canApply(badge)) throw new AppError(badge.ineligibleReason ?? '当前状态暂不可提交申请');
      if (problem) throw new AppError(problem);
      if (this.photos.some(({ uploading }) => uploading)) return showInfoToast('凭证上传中，请稍候');
      const photoIds = await this.uploadPhotos();
      // Whoever left meanwhile has thought better of it.
      if (!this.scope.isShown) return;
      await badgeService.apply(badge.id, this.answersInOrder(), photoIds);
      if (!this.scope.isShown) return;
      showSuccessToast('申请已提交，请耐心等待审核');
      this.close(true);
    });
  }

  /** One after the other. Those that are stored stay so when a later one fails. */
  private async uploadPhotos(): Promise<string[]> {
    const ids: string[] = [];
    for (const photo of this.photos) {
      await photo.upload(uploadRules);
      if (!photo.stored) throw new AppError('有凭证上传失败，请点击重试');
      ids.push(photo.stored.ossId);
    }
    return ids;
  }

  private answersInOrder() {
    return Object.fromEntries(this.fields.map(({ key }) => [key, this.answers[key] ?? '']));
  }
}

async function isUsable(photo: LocalFile): Promise<boolean> {
  if (photo.size > MAX_BYTES) {
    showWarningToast(`${photo.name} 超过 5MB`);
    return false;
  }
  try {
    await photo.requireReadable();
    return true;
  } catch {
    showWarningToast(`${photo.name} 无法读取`);
    return false;
  }
}

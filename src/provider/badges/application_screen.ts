import { makeAutoObservable } from 'mobx';
import { ApiError } from '@/core/network';
import { gameCatalogue } from '@/games/game_catalogue';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import type { StoredPicture, UploadRules } from '@/ui_kit/files/upload_entry';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type CropOptions, openImageCrop } from '@/ui_kit/viewers';
import { badgeService } from './badge_api';
import { badgeCatalogue } from './badge_catalogue';
import { type Badge, canApply, isPhotoBadge } from './badge_records';
import { type BadgeFormField, isGameField, optionsFor, readBadgeFormFields } from './form_fields';

const uploadRules: UploadRules = {
  maxBytes: 5 * 1024 * 1024,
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

interface Written {
  /** The answers by field key. */
  answers: Readonly<Record<string, string>>;
  pictures: readonly StoredPicture[];
}

/** The form for a badge application. */
export class BadgeApplicationScreen {
  readonly fields: readonly BadgeFormField[];
  readonly draft: FormDraft<Written>;
  readonly photos: FormPictures;

  constructor(
    readonly scope: ScreenScope,
    readonly badge: Badge,
    private readonly close: (isSent: boolean) => void,
  ) {
    this.fields = readBadgeFormFields(badge.applicationSchema);
    const isOwnPhoto = isPhotoBadge(badge);
    this.draft = openDraft<Written>(`badge_${badge.id}`, {
      answers: {},
      pictures: isOwnPhoto ? badge.approvedPhotos.map(({ id, url }) => ({ ossId: id, url })) : [],
    });
    this.photos = new FormPictures(
      scope,
      {
        label: '凭证图片',
        maxCount: () => Math.max(badge.evidenceMinCount, badge.evidenceMaxCount),
        rules: uploadRules,
        edit: isOwnPhoto ? (photo) => openImageCrop(photo, ownPhotoCrop) : undefined,
        uploading: '凭证上传中，请稍候',
        failed: '有凭证上传失败，请点击重试',
      },
      this.draft,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    if (this.fields.some(({ key }) => isGameField(key))) {
      gameCatalogue.prepare();
    }
  }

  get answers() {
    return this.draft.values.answers;
  }

  get isSubmitting() {
    return this.draft.isSending;
  }

  answer({ key }: BadgeFormField, text: string) {
    this.draft.change({ answers: { ...this.answers, [key]: text } });
  }

  /** Also clears fields whose options depended on the old value. */
  choose(field: BadgeFormField, value: string) {
    if (value === this.answers[field.key]) return;
    const outdated = this.fields.filter(({ dependsOn }) => dependsOn === field.key);
    const cleared = Object.fromEntries(outdated.map(({ key }) => [key, '']));
    this.draft.change({ answers: { ...this.answers, ...cleared, [field.key]: value } });
  }

  /** What is still missing, as a request to the user. */
  get problem(): string | undefined {
    for (const field of this.fields.filter(({ required }) => required)) {
      const { key, label, type } = field;
      if (!this.answers[key]?.trim()) return `请填写${label}`;
      if (type === 'select' && !optionsFor(field, this.answers).length) return `${label}暂时没有可选项`;
    }
    const { evidenceMinCount } = this.badge;
    return this.photos.entries.length < evidenceMinCount
      ? `请至少上传 ${evidenceMinCount} 张凭证图片`
      : undefined;
  }

  async submit() {
    const { badge, problem } = this;
    if (!canApply(badge)) return showWarningToast(badge.ineligibleReason ?? '当前状态暂不可提交申请');
    if (problem) return showWarningToast(problem);
    const photoIds = await this.photos.requireIds();
    if (!photoIds) return;
    const answers = this.answersInOrder();
    const apply = () =>
      badgeCatalogue.change(
        badge.id,
        () => badgeService.apply(badge.id, answers, photoIds),
        ({ pendingApplicationId }) => Boolean(pendingApplicationId),
      );
    const sent = await this.draft.send(apply, { done: '申请已提交，请耐心等待审核', closing: this.scope });
    if (sent) this.close(true);
  }

  private answersInOrder() {
    return Object.fromEntries(this.fields.map(({ key }) => [key, this.answers[key] ?? '']));
  }
}

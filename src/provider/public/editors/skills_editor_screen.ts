import { makeAutoObservable } from 'mobx';
import { mediaCache } from '@/core/storage/media_cache';
import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { photoRules, UploadEntry } from '@/ui_kit/files/upload_entry';
import { showToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { openImageViewer } from '@/ui_kit/viewers';
import { ProviderEdit } from '../../centre/provider_centre_store';
import type { ProviderProfile } from '../../centre/provider_record';
import { saveProviderSkill } from '../public_provider_api';

export const MAX_SKILL_IMAGES = 20;

/** What a provider says and shows of his play, while he changes it. */
export class SkillsEditorScreen {
  text: string;
  images: readonly UploadEntry[];
  private readonly edit: ProviderEdit;

  constructor(
    readonly scope: ScreenScope,
    profile: ProviderProfile,
  ) {
    this.edit = new ProviderEdit({ profile });
    this.text = profile.skillText;
    this.images = profile.skillImages.map((image) => new UploadEntry(undefined, { ...image, fileName: '' }));
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isBusy() {
    return this.scope.isBusy('save') || this.images.some(({ uploading }) => uploading);
  }

  setText(text: string) {
    this.text = text;
  }

  async addImages() {
    // The page closes once it is saved, and would take them with it.
    if (this.scope.isBusy('save')) return;
    const maxCount = MAX_SKILL_IMAGES - this.images.length;
    const picked = await openResourcePicker(this.scope, { maxCount, imageQuality: 88 });
    if (picked.status !== 'selected') return reportPickFailure(picked, '技能图片');
    const added = picked.items.map(({ file }) => new UploadEntry(file));
    this.images = [...this.images, ...added];
    await Promise.all(added.map(this.upload));
  }

  private async upload(image: UploadEntry) {
    await image.upload(photoRules);
    const isStillHere = this.scope.isShown && this.images.includes(image);
    if (image.error && isStillHere) showToast(image.error, 'error');
  }

  retryImage(index: number) {
    return this.upload(this.images[index]!);
  }

  removeImage(index: number) {
    this.images = this.images.toSpliced(index, 1);
  }

  openImage(index: number) {
    const { file, stored } = this.images[index]!;
    const load = () =>
      mediaCache.fetchCachedMedia({ url: stored!.url, namespace: 'form_picture', cacheKey: stored!.ossId });
    openImageViewer({ title: `技能图片 ${index + 1}`, ...(file ? { file } : { load }) });
  }

  /** Gives whether it was saved. */
  async save(): Promise<boolean> {
    const ids = this.images.flatMap(({ stored }) => stored?.ossId ?? []);
    if (ids.length < this.images.length) {
      showWarningToast('有图片尚未上传成功，请删除后重试');
      return false;
    }
    const save = () => this.edit.save((version) => saveProviderSkill(this.text.trim(), ids, version));
    return this.scope.succeeds('save', save, { done: '游戏技能已保存' });
  }
}

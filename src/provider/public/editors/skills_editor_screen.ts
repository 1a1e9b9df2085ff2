/*
 * Holds the state of the skills form and saves it. The text lives in the draft, and the pictures
 * are managed by a FormPictures object that is given the same draft. The saved profile is brought
 * into the draft's shape when the screen opens and again when the edit hands over a newer record.
 * Saving goes through the pictures check, then the draft, then the edit, which supplies the
 * version to send.
 */
import { makeAutoObservable } from 'mobx';
import { mediaCache } from '@/core/storage/media_cache';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import type { StoredPicture } from '@/ui_kit/files/upload_entry';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { openImageViewer } from '@/ui_kit/viewers';
import { ProviderEdit } from '../../centre/provider_centre_store';
import type { ProviderProfile } from '../../centre/provider_record';
import { saveProviderSkill } from '../public_provider_api';

const MAX_SKILL_IMAGES = 20;

interface Written {
  text: string;
  pictures: readonly StoredPicture[];
}

const savedIn = ({ skillText, skillImages }: ProviderProfile): Written => ({
  text: skillText,
  pictures: skillImages,
});

/** Edits a provider's description and pictures of their skills. */
export class SkillsEditorScreen {
  readonly draft: FormDraft<Written>;
  readonly pictures: FormPictures;
  private readonly edit: ProviderEdit;

  constructor(
    readonly scope: ScreenScope,
    profile: ProviderProfile,
  ) {
    this.draft = openDraft('skills', savedIn(profile));
    this.edit = new ProviderEdit({ profile }, (newest) => {
      if (newest.profile) this.draft.follow(savedIn(newest.profile));
    });
    this.pictures = new FormPictures(
      scope,
      { label: '技能图片', maxCount: () => MAX_SKILL_IMAGES, failed: '有图片尚未上传成功，请删除后重试' },
      this.draft,
    );
    // Must come after the fields are assigned, because MobX makes observable what exists at this
    // point. Binding the methods lets the page pass setText and openImage as plain callbacks.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isBusy() {
    return this.draft.isSending || this.pictures.isUploading;
  }

  get text() {
    return this.draft.values.text;
  }

  setText(text: string) {
    this.draft.change({ text });
  }

  openImage(index: number) {
    const { file, stored } = this.pictures.entries[index]!;
    // Runs just for an entry without a local file, so that entry must have a stored picture.
    const load = () =>
      mediaCache.fetchCachedMedia({ url: stored!.url, namespace: 'form_picture', cacheKey: stored!.ossId });
    openImageViewer({ title: `技能图片 ${index + 1}`, ...(file ? { file } : { load }) });
  }

  /** Returns whether it was saved. */
  async save(): Promise<boolean> {
    // Has to finish before anything is sent: a picture that was refused, such as one over the size
    // limit, stops the save here.
    if (!(await this.pictures.requireIds())) return false;
    // The text and pictures are read when the edit calls the inner function, not when save begins.
    // A text of blanks is stored as empty.
    const save = () =>
      this.edit.save((version) => saveProviderSkill(this.text.trim(), this.pictures.stored, version));
    return (await this.draft.save(save, { done: '游戏技能已保存' })) !== undefined;
  }
}

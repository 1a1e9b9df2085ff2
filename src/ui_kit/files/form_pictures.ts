import { makeAutoObservable } from 'mobx';
import type { LocalFile } from '@/platform/files';
import type { PickedItem } from '@/platform/picking';
import type { FormDraft } from '../inputs/form_draft';
import { showInfoToast, showWarningToast } from '../overlays/toasts';
import type { ScreenScope } from '../screen_model';
import { openResourcePicker, reportPickFailure } from './resource_picker';
import { photoRules, type StoredPicture, UploadEntry, type UploadRules } from './upload_entry';

interface PictureForm {
  /** What the user picks: "举报截图". */
  label: string;
  /** It may follow what else is chosen in the form. */
  maxCount: () => number;
  rules?: UploadRules;
  /** Changes a picked picture before it counts. The user may give up on the way. */
  edit?: (file: LocalFile) => Promise<LocalFile | undefined>;
  /** What is said to somebody who cannot wait for them, and who has to do something about one of them. */
  uploading?: string;
  failed?: string;
}

/** The draft of the form, which has a place for them. */
type PictureDraft = Pick<FormDraft<{ pictures: readonly StoredPicture[] }>, 'values' | 'change'>;

const QUALITY = 88;

const entriesOf = (stored: readonly StoredPicture[]) =>
  stored.map((picture) => new UploadEntry(undefined, picture));

/**
 * The pictures of a form. Each goes up as soon as it is picked. Once stored it stays in the form's draft, whatever
 * fails later.
 */
export class FormPictures {
  entries: readonly UploadEntry[];

  constructor(
    private readonly scope: ScreenScope,
    private readonly form: PictureForm,
    draft: PictureDraft,
  ) {
    this.entries = entriesOf(draft.values.pictures);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    scope.listen(
      () => this.stored,
      (pictures) => draft.change({ pictures }),
    );
    scope.listen(
      () => draft.values.pictures,
      (pictures) => {
        // Not what came from here: the draft begins again.
        if (pictures !== this.stored) this.entries = entriesOf(pictures);
      },
    );
  }

  get maxCount() {
    return this.form.maxCount();
  }

  get isUploading() {
    return this.entries.some(({ uploading }) => uploading);
  }

  get stored(): StoredPicture[] {
    return this.entries.flatMap(({ stored }) => stored ?? []);
  }

  async add() {
    const maxCount = this.maxCount - this.entries.length;
    if (maxCount <= 0) return;
    const selectedAssetIds = this.entries.flatMap(({ assetId }) => assetId ?? []);
    const picked = await openResourcePicker(this.scope, {
      maxCount,
      selectedAssetIds,
      imageQuality: QUALITY,
    });
    if (picked.status === 'selected') await this.take(picked.items);
    else await reportPickFailure(picked, this.form.label);
  }

  /** Gives back once all have gone up or failed. */
  async take(items: readonly PickedItem[]) {
    const { edit } = this.form;
    const uploads: Promise<boolean>[] = [];
    for (const { file, assetId } of items) {
      const picture = edit ? await edit(file) : file;
      if (!picture) continue;
      const entry = new UploadEntry(picture, undefined, assetId);
      this.entries = [...this.entries, entry];
      uploads.push(this.upload(entry));
    }
    await Promise.all(uploads);
  }

  retry(index: number) {
    return this.upload(this.entries[index]!);
  }

  remove(index: number) {
    this.entries = this.entries.toSpliced(index, 1);
  }

  /**
   * The ids with which the form can be sent. What had failed is tried once more. Nothing when the user has to wait
   * or to do something first, which he was then told.
   */
  async requireIds(): Promise<string[] | undefined> {
    const { uploading = '图片上传中，请稍候' } = this.form;
    const surplus = this.entries.length - this.maxCount;
    if (this.isUploading) showInfoToast(uploading);
    else if (surplus > 0) showWarningToast(`最多 ${this.maxCount} 张图片，请移除 ${surplus} 张`);
    else {
      const areStored = await Promise.all(this.entries.map(this.upload));
      const missing = areStored.filter((isStored) => !isStored).length;
      if (!missing) return this.stored.map(({ ossId }) => ossId);
      showWarningToast(this.form.failed ?? `有 ${missing} 张图片上传失败，请重试或移除后再提交`);
    }
    return undefined;
  }

  private upload(entry: UploadEntry) {
    return entry.upload(this.form.rules ?? photoRules);
  }
}

import { makeAutoObservable } from 'mobx';
import type { LocalFile } from '@/platform/files';
import type { PickedItem } from '@/platform/picking';
import type { FormDraft } from '../inputs/form_draft';
import { showInfoToast, showWarningToast } from '../overlays/toasts';
import type { ScreenScope } from '../screen_model';
import { isDropped, keepFile, newFileId } from './kept_files';
import { openResourcePicker, reportPickFailure } from './resource_picker';
import { photoRules, type StoredPicture, UploadEntry, type UploadRules } from './upload_entry';

interface PictureForm {
  /** What the user picks: "举报截图". */
  label: string;
  /** A function, since it may depend on other values of the form. */
  maxCount: () => number;
  rules?: UploadRules;
  /** Lets the user edit a picture before the upload. Undefined if they cancel. */
  edit?: (file: LocalFile) => Promise<LocalFile | undefined>;
  /** The toast for submitting during an upload. */
  uploading?: string;
  /** The toast for submitting with a failed upload. */
  failed?: string;
}

/** A picture in the stored draft. */
interface DraftPicture extends StoredPicture {
  /** The id of the local file until it is uploaded. */
  localId?: string;
}

type PictureDraft = Pick<FormDraft<{ pictures: readonly DraftPicture[] }>, 'values' | 'change'>;

const QUALITY = 88;

/** Uploads belong to the drafts, so they continue after the page has closed. */
const entries = new WeakMap<DraftPicture, UploadEntry>();

function entryOf(picture: DraftPicture): UploadEntry {
  const entry = entries.get(picture) ?? new UploadEntry(undefined, picture.localId ? undefined : picture);
  entries.set(picture, entry);
  return entry;
}

/** The pictures in a form's draft. Each is uploaded as soon as it is picked, even if the page closes. */
export class FormPictures {
  constructor(
    private readonly scope: ScreenScope,
    private readonly form: PictureForm,
    private readonly draft: PictureDraft,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    // Continues uploads that failed or were interrupted by a reload.
    for (const picture of this.pictures) if (!entryOf(picture).isUnfit) void this.upload(picture);
  }

  private get pictures() {
    return this.draft.values.pictures;
  }

  get entries(): readonly UploadEntry[] {
    return this.pictures.map(entryOf);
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

  /** Resolves when all uploads have ended. */
  async take(items: readonly PickedItem[]) {
    const { edit } = this.form;
    const uploads: Promise<boolean>[] = [];
    for (const { file, assetId } of items) {
      const edited = edit ? await edit(file) : file;
      if (!edited) continue;
      uploads.push(this.upload(this.attach(new UploadEntry(edited, undefined, assetId))));
    }
    await Promise.all(uploads);
  }

  /** Adds a picture that is not uploaded yet. */
  attach(entry: UploadEntry): DraftPicture {
    const picture = { ossId: '', url: '', localId: newFileId() };
    entries.set(picture, entry);
    if (entry.file) void keepFile(picture.localId, entry.file);
    this.draft.change({ pictures: [...this.pictures, picture] });
    return picture;
  }

  retry(index: number) {
    return this.upload(this.pictures[index]!);
  }

  remove(index: number) {
    this.draft.change({ pictures: this.pictures.toSpliced(index, 1) });
  }

  /**
   * Returns the ids of all pictures for submitting the form. Retries failed uploads once; the user can edit the form
   * meanwhile, so read its other values afterwards. Returns undefined and shows a toast if the form cannot be submitted
   * yet.
   */
  async requireIds(): Promise<string[] | undefined> {
    const { uploading = '图片上传中，请稍候' } = this.form;
    const surplus = this.entries.length - this.maxCount;
    if (this.isUploading) showInfoToast(uploading);
    else if (surplus > 0) showWarningToast(`最多 ${this.maxCount} 张图片，请移除 ${surplus} 张`);
    else {
      const areStored = await Promise.all(this.pictures.map(this.upload));
      const missing = areStored.filter((isStored) => !isStored).length;
      if (!missing) return this.stored.map(({ ossId }) => ossId);
      showWarningToast(this.form.failed ?? `有 ${missing} 张图片上传失败，请重试或移除后再提交`);
    }
    return undefined;
  }

  private async upload(picture: DraftPicture): Promise<boolean> {
    const { localId } = picture;
    if (!localId) return true;
    const entry = entryOf(picture);
    if (entry.uploading) return false;
    if (!entry.file) await entry.restoreFile(localId);
    if (!(await entry.upload(this.form.rules ?? photoRules))) return false;
    const stored = entry.stored!;
    entries.set(stored, entry);
    if (!isDropped(localId)) {
      this.draft.change({ pictures: this.pictures.map((one) => (one === picture ? stored : one)) });
    }
    return true;
  }
}

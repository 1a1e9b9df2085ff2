import { makeAutoObservable } from 'mobx';
import { isRefused, isUnanswered } from '@/core/network';
import { AppError } from '@/core/values/errors';
import type { LocalFile } from '@/platform/files';
import { errorMessageOf } from '../overlays/toasts';
import { readKeptFile } from './kept_files';
import { shrinkPhoto } from './media_preparation';
import { type UploadResult, uploadFile } from './upload';

export interface UploadRules {
  maxBytes: number;
  /** The error for a file that is too large: "单张图片不能超过 5MB". */
  tooLarge: string;
  /** Throws if the form cannot send this id. */
  checkId?: (ossId: string) => void;
}

/** The rules for photos in most forms, whose ids must be numbers. */
export const photoRules: UploadRules = {
  maxBytes: 5 * 1024 * 1024,
  tooLarge: '单张图片不能超过 5MB',
  checkId: (ossId) => {
    if (!/^0*[1-9]\d*$/.test(ossId)) throw new AppError('上传返回的资源编号无效，请重新上传');
  },
};

export type StoredPicture = Pick<UploadResult, 'ossId' | 'url'>;

let count = 0;

/** A picture of a form: picked on this device and being uploaded, or already stored. */
export class UploadEntry {
  /** The React key. */
  readonly key = ++count;
  uploading = false;
  /** From 0 to 1. */
  progress = 0;
  /** The last error, as a text for the user. */
  error: string | undefined;
  /** The file itself is invalid, so a retry would fail too. */
  isUnfit = false;
  private smaller: LocalFile | undefined;

  constructor(
    public file: LocalFile | undefined,
    public stored?: StoredPicture,
    /** The picture's id in the album, which prevents picking it twice. */
    readonly assetId?: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Loads the file from the device after a restart. It is missing if the device was full. */
  async restoreFile(id: string): Promise<void> {
    this.uploading = true;
    this.file = await readKeptFile(id);
    this.uploading = false;
    this.isUnfit = !this.file;
    this.error = this.file ? undefined : '图片已丢失，请重新选择';
  }

  /** Returns whether the picture is stored. Does nothing during an upload or after a successful one. */
  async upload({ maxBytes, tooLarge, checkId }: UploadRules): Promise<boolean> {
    if (this.stored) return true;
    if (this.uploading || !this.file) return false;
    this.uploading = true;
    this.error = undefined;
    this.isUnfit = false;
    this.progress = 0;
    try {
      this.smaller ??= await shrinkPhoto(this.file);
      const { ossId, url } = await uploadFile(this.smaller, maxBytes, tooLarge, (fraction) => {
        this.progress = fraction;
      });
      checkId?.(ossId);
      this.stored = { ossId, url };
    } catch (error) {
      this.error = errorMessageOf(error);
      this.isUnfit = !isRefused(error) && !isUnanswered(error);
    } finally {
      this.uploading = false;
    }
    return this.stored !== undefined;
  }
}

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
  /** The text for a file that is too large: "单张图片不能超过 5MB". */
  tooLarge: string;
  /** Throws when the form cannot send this id. */
  checkId?: (ossId: string) => void;
}

/** For the photos of most forms, which the backend knows by a number. */
export const photoRules: UploadRules = {
  maxBytes: 5 * 1024 * 1024,
  tooLarge: '单张图片不能超过 5MB',
  checkId: (ossId) => {
    if (!/^0*[1-9]\d*$/.test(ossId)) throw new AppError('上传返回的资源编号无效，请重新上传');
  },
};

/** A stored picture. Forms send its `ossId` on. */
export type StoredPicture = Pick<UploadResult, 'ossId' | 'url'>;

let count = 0;

/** One picture of a form: picked on this device and being uploaded, or stored already. */
export class UploadEntry {
  /** A key for React. */
  readonly key = ++count;
  uploading = false;
  /** From 0 to 1. */
  progress = 0;
  /** The last failure, as a text for the user. */
  error: string | undefined;
  /** The file itself is at fault, so that another attempt would fail too. */
  isUnfit = false;
  private smaller: LocalFile | undefined;

  constructor(
    public file: LocalFile | undefined,
    public stored?: StoredPicture,
    /** The picture's id in the album. It prevents picking the same one twice. */
    readonly assetId?: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** After a restart the device has the file, unless it was full. */
  async restoreFile(id: string): Promise<void> {
    this.uploading = true;
    this.file = await readKeptFile(id);
    this.uploading = false;
    this.isUnfit = !this.file;
    this.error = this.file ? undefined : '图片已丢失，请重新选择';
  }

  /** Answers whether the picture is stored now. Does nothing while it is uploaded, or once it is stored. */
  async upload({ maxBytes, tooLarge, checkId }: UploadRules): Promise<boolean> {
    if (this.stored) return true;
    if (this.uploading || !this.file) return false;
    this.uploading = true;
    this.error = undefined;
    this.isUnfit = false;
    this.progress = 0;
    try {
      this.smaller ??= await shrinkPhoto(this.file);
      const stored = await uploadFile(this.smaller, maxBytes, tooLarge, (fraction) => {
        this.progress = fraction;
      });
      checkId?.(stored.ossId);
      this.stored = stored;
    } catch (error) {
      this.error = errorMessageOf(error);
      this.isUnfit = !isRefused(error) && !isUnanswered(error);
    } finally {
      this.uploading = false;
    }
    return this.stored !== undefined;
  }
}

import { makeAutoObservable } from 'mobx';
import { isRefused, isUnanswered } from '@/core/network';
import { AppError } from '@/core/values/errors';
import type { LocalFile } from '@/platform/files';
import { errorMessageOf } from '../overlays/toasts';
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

/** What the backend knows it by, and where it lies. */
export type StoredPicture = Pick<UploadResult, 'ossId' | 'url'>;

let count = 0;

/** One picture of a form: picked here and on its way to the backend, or stored there since long. */
export class UploadEntry {
  /** Tells the pictures of a list apart. */
  readonly key = ++count;
  uploading = false;
  /** From 0 to 1. */
  progress = 0;
  /** How the last attempt failed, as a text for the user. */
  error: string | undefined;
  /** The file itself is at fault, too large or gone, so that another attempt would fail as well. */
  isUnfit = false;
  private smaller: LocalFile | undefined;

  constructor(
    readonly file: LocalFile | undefined,
    public stored?: StoredPicture,
    /** Of the album, so that nothing is picked twice. */
    readonly assetId?: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Answers whether the picture is stored now. One that is stored or on its way is not sent again. */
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

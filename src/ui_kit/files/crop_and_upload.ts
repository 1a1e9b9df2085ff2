import type { ScreenScope } from '../screen_model';
import { type CropOptions, openImageCrop } from '../viewers';
import { compressMomentImage } from './media_preparation';
import { capturePhoto, openResourcePicker, reportPickFailure } from './resource_picker';
import { type UploadResult, uploadFile } from './upload';

interface OwnPictureOptions extends CropOptions {
  fromCamera?: boolean;
  /** Hears how much was sent, from 0 to 1. */
  onProgress?: (fraction: number) => void;
}

const QUALITY = 90;
const MAX_BYTES = 10 * 1024 * 1024;

/**
 * Has the user pick or take a picture and crop it, then stores it: avatars and covers. Nothing when the
 * user gave up on the way; a failed upload is the caller's to show.
 */
export async function pickCropAndUploadImage(
  scope: ScreenScope,
  { fromCamera, onProgress, ...crop }: OwnPictureOptions,
): Promise<UploadResult | undefined> {
  const picked = fromCamera
    ? await capturePhoto(scope, QUALITY)
    : await openResourcePicker(scope, { imageQuality: QUALITY });
  const [item] = picked.items;
  if (!item) {
    await reportPickFailure(picked, '图片');
    return undefined;
  }
  const cropped = await openImageCrop(await compressMomentImage(item.file), crop);
  if (!cropped || !scope.isShown) return undefined;
  return uploadFile(cropped, MAX_BYTES, '图片不能超过 10MB', onProgress);
}

import { AppError } from '@/core/values/errors';
import { LocalFile } from '@/platform/files';
import { drawPng } from '@/platform/pictures';
import { showSuccessToast, showToast } from '../overlays/toasts';
import type { ScreenScope } from '../screen_model';
import { saveImageToAlbum } from './album';

interface PictureTexts {
  fileName: string;
  /** The message if that part of the page is not there yet. */
  missing: string;
  failed: string;
  saved: string;
}

/** Saves a part of the page as a picture to the phone's album. */
export const saveAsPicture = (scope: ScreenScope, part: HTMLElement | null, texts: PictureTexts) =>
  scope.act('save', async () => {
    if (!part) throw new AppError(texts.missing);
    const picture = await drawPng(part).catch((cause: unknown) => {
      throw new AppError(texts.failed, { cause });
    });
    const isSaved = await saveImageToAlbum(LocalFile.from(picture, `${texts.fileName}_${Date.now()}.png`));
    if (isSaved) showSuccessToast(texts.saved);
    else showToast('保存失败，请稍后重试', 'error');
  });

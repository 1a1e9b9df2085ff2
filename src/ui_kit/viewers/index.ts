import type { LocalFile } from '@/platform/files';
import { page, push } from '../navigation';
import type { GalleryItem } from './gallery_viewer';
import type { CropOptions } from './image_crop_screen';
import type { ViewedMedia } from './viewed_file';

export type { CropOptions, GalleryItem };

const galleryViewer = page(() => import('./gallery_viewer').then((m) => m.GalleryViewer), 'overlay');
const imageViewer = page(() => import('./image_viewer').then((m) => m.ImageViewer), 'overlay');
const videoViewer = page(() => import('./video_viewer').then((m) => m.VideoViewer), 'overlay');
const imageCropPage = page(() => import('./image_crop_page').then((m) => m.ImageCropPage));

/** Shows several pictures, starting at `index`, and resolves when the viewer closes. */
export async function openGallery(items: readonly GalleryItem[], index = 0): Promise<void> {
  if (!items.length) return;
  const initialIndex = Math.min(items.length - 1, Math.max(0, index));
  await push(galleryViewer, { items, initialIndex });
}

/** Shows a picture from a file, which may still have to be loaded. */
export const openImageViewer = (media: ViewedMedia) => push(imageViewer, media);

export const openVideoViewer = (media: ViewedMedia) => push(videoViewer, media);

/** Lets the user crop a picture. Undefined if they cancel. */
export const openImageCrop = (picture: LocalFile, options: CropOptions): Promise<LocalFile | undefined> =>
  push(imageCropPage, { picture, ...options });

import { addressOf } from './files';
import type { PictureTask } from './picture_worker';
import { runTask } from './worker_task';

export interface PictureSize {
  width: number;
  height: number;
}

/** The picture's size in pixels after rotation. Throws if the file cannot be drawn. */
export async function pictureSize(file: Blob): Promise<PictureSize> {
  const image = new Image();
  image.src = addressOf(file);
  try {
    await image.decode();
    return { width: image.naturalWidth, height: image.naturalHeight };
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

/** A rotated JPEG whose longer side has at most `maxSide` pixels. The quality is from 0 to 100. */
export const encodeJpeg = (picture: Blob | ImageBitmap, maxSide: number, quality: number) =>
  encode({ picture, type: 'image/jpeg', maxSide, quality });

export const encodePng = (picture: Blob | ImageBitmap) =>
  encode({ picture, type: 'image/png', maxSide: Number.POSITIVE_INFINITY });

function encode(task: PictureTask): Promise<Blob> {
  const worker = new Worker(new URL('./picture_worker.ts', import.meta.url), { type: 'module' });
  return runTask(worker, task);
}

/** Draws an element of the page as a PNG. Posters and QR codes need the higher resolution. */
export async function drawPng(element: HTMLElement, scale = 3): Promise<Blob> {
  const { domToBlob } = await import('modern-screenshot');
  return domToBlob(element, { type: 'image/png', scale, style: { margin: '0' }, font: false });
}

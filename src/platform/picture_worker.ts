import { answerTask } from './worker_task';

export interface PictureTask {
  picture: Blob | ImageBitmap;
  type: 'image/jpeg' | 'image/png';
  maxSide: number;
  /** From 0 to 100. Not used for PNG. */
  quality?: number;
}

answerTask(async ({ picture, type, maxSide, quality = 100 }: PictureTask) => {
  // `createImageBitmap` also applies the rotation in the metadata.
  const source = picture instanceof Blob ? await createImageBitmap(picture) : picture;
  const longest = Math.max(source.width, source.height);
  const scaled = (side: number) =>
    longest > maxSide ? Math.max(1, Math.round((side * maxSide) / longest)) : side;
  const canvas = new OffscreenCanvas(scaled(source.width), scaled(source.height));
  const context = canvas.getContext('2d')!;
  if (type === 'image/jpeg') {
    // JPEG has no transparency and would show it black.
    context.fillStyle = '#fff';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, canvas.width, canvas.height);
  source.close();
  return canvas.convertToBlob({ type, quality: quality / 100 });
});

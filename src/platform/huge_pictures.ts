import { addressOf } from './files';
import { encodeJpeg } from './pictures';

/** More than the cameras of phones take. A file of a few kilobytes can unpack to gigabytes, which freezes the app. */
const MAX_PIXELS = 120_000_000;
/** A frame of 1920 × 1080. Browsers decode the frames of an animation again and again. */
const MAX_ANIMATED_PIXELS = 2_073_600;

/** The size is known before the picture is decoded, provided that it is not displayed yet. */
export const isHuge = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
  naturalWidth * naturalHeight > MAX_PIXELS;

/** The first bytes of GIF, PNG, WebP and AVIF files. */
const PICTURE = /^(GIF8|.PNG|RIFF.{4}WEBP|.{4}ftypavi)/s;
/** Found in animations of these formats. */
const ANIMATION = /^GIF8|acTL|ANMF|avis/;

const FIRST_FRAME = 'first_frame.jpg';

/** Whether the file replaces a huge animation. Its URL still leads to the whole animation. */
export const isFirstFrame = (file: File) => file.name === FIRST_FRAME;

/** Replaces an animation with huge frames by its first frame. Returns other files as they are. */
export async function withoutHugeAnimation(file: Blob): Promise<Blob> {
  if (!PICTURE.test(await latin1(file.slice(0, 12))) || !ANIMATION.test(await latin1(file))) return file;
  const pixels = await pixelsOf(file);
  if (pixels <= MAX_ANIMATED_PIXELS || pixels > MAX_PIXELS) return file;
  return new File([await encodeJpeg(file, 1440, 80)], FIRST_FRAME, { type: 'image/jpeg' });
}

const latin1 = async (file: Blob) => new TextDecoder('latin1').decode(await file.arrayBuffer());

/** 0 if the picture cannot be drawn. */
async function pixelsOf(file: Blob): Promise<number> {
  const image = new Image();
  image.src = addressOf(file);
  await new Promise((settled) => {
    image.onload = settled;
    image.onerror = settled;
  });
  URL.revokeObjectURL(image.src);
  return image.naturalWidth * image.naturalHeight;
}

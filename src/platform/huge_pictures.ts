import { addressOf } from './files';
import { encodeJpeg } from './pictures';

/** More than the cameras of phones take. A file of a few kilobytes can unpack to gigabytes, which freezes the app. */
const MAX_PIXELS = 120_000_000;
/** A frame of 1920 × 1080. Browsers decode the frames of an animation again and again. */
const MAX_ANIMATED_PIXELS = 2_073_600;

/** The size is known before the picture is decoded, provided that it is not displayed yet. */
export const isHuge = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
  naturalWidth * naturalHeight > MAX_PIXELS;

/** The first bytes of GIF, PNG and WebP files, and of AVIF files and videos. */
const PICTURE = /^(GIF8|.PNG|RIFF.{4}WEBP|.{4}ftyp)/s;
/** Found in animations of these formats. */
const ANIMATION = /^GIF8|acTL|ANMF|^.{4}ftyp.*avis/s;

const FIRST_FRAME = 'first_frame.jpg';

/** Whether the file replaces a huge animation. Its URL still leads to the whole animation. */
export const isFirstFrame = (file: File) => file.name === FIRST_FRAME;

/**
 * Makes a downloaded file safe to draw for callers that check `isHuge`. Replaces an animation with huge frames by its
 * first frame. Returns most files as they are.
 */
export async function drawableFile(file: Blob): Promise<Blob> {
  const start = new DataView(await file.slice(0, 12).arrayBuffer());
  if (start.byteLength < 12) return file;
  if (start.getUint16(0) === JPEG) return withHonestSize(file);
  const name = await latin1(file.slice(0, 12));
  if (!PICTURE.test(name)) return file;
  // AVIF files list their formats in the first block, after its size. Videos are too long to be searched. The size 1
  // means that the real one follows, which only forged files need.
  const size = start.getUint32(0);
  const searched = name.startsWith('ftyp', 4) && size > 1 ? file.slice(0, size) : file;
  if (!ANIMATION.test(await latin1(searched))) return file;
  const pixels = await pixelsOf(file);
  if (pixels <= MAX_ANIMATED_PIXELS || pixels > MAX_PIXELS) return file;
  return new File([await encodeJpeg(file, 1440, 80)], FIRST_FRAME, { type: 'image/jpeg' });
}

const JPEG = 0xffd8;

/** A resolution in the Exif data can make browsers report a tenth of the real size. Removes it from huge pictures. */
async function withHonestSize(file: Blob): Promise<Blob> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (!isHugeJpeg(bytes)) return file;
  for (const { index } of (await latin1(file)).matchAll(/Exif/g)) bytes[index] = 0;
  return new Blob([bytes], { type: file.type });
}

/** Finds the frame header: 0xFFC0 to 0xFFCF, its length, the 8 bits of a colour, height, width, number of colours. */
function isHugeJpeg(bytes: Uint8Array): boolean {
  const numberAt = (at: number) => bytes[at]! * 256 + bytes[at + 1]!;
  for (let at = bytes.indexOf(0xff); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const isHeader =
      bytes[at + 1]! >> 4 === 0xc && bytes[at + 4] === 8 && numberAt(at + 2) === 8 + 3 * bytes[at + 9]!;
    if (isHeader && numberAt(at + 5) * numberAt(at + 7) > MAX_PIXELS) return true;
  }
  return false;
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

import { AppError } from '@/core/values/errors';
import { isTimeout, SerialQueue } from '@/core/values/tasks';
import { LocalFile } from '@/platform/files';
import { encodeJpeg, pictureSize } from '@/platform/pictures';
import { toH264, videoCover } from '@/platform/video';
import { hideToast, showToast, toasts } from '../overlays/toasts';
import { readMp4VideoInfo } from './mp4_video_info';

const JPEG_QUALITY = 86;

/** Converts a picture to a smaller JPEG. Throws if it cannot be drawn. */
async function resizeAndEncodeJpeg(picture: LocalFile, maxSide = 1920): Promise<LocalFile> {
  const jpeg = await encodeJpeg(picture, maxSide, JPEG_QUALITY).catch((cause) => {
    throw new AppError('解码图片失败', { cause });
  });
  return LocalFile.from(jpeg, `img_${Date.now()}.jpg`);
}

/** The picture for publishing, or the original if it cannot be converted. */
export const compressMomentImage = (picture: LocalFile) => resizeAndEncodeJpeg(picture).catch(() => picture);

const LIGHT_BYTES = 1024 * 1024;
const MAX_PHOTO_SHORT_SIDE = 1440;

/**
 * Shrinks a photo for a form, for slow connections. Only the shorter side is limited, so that long
 * screenshots stay readable. Small, animated and unreadable files are returned unchanged.
 */
export async function shrinkPhoto(photo: LocalFile): Promise<LocalFile> {
  const isPhoto = photo.type.startsWith('image/') && photo.type !== 'image/gif';
  if (!isPhoto || photo.size <= LIGHT_BYTES) return photo;
  try {
    const { width, height } = await pictureSize(photo);
    const scale = Math.min(1, MAX_PHOTO_SHORT_SIDE / Math.min(width, height));
    const smaller = await resizeAndEncodeJpeg(photo, Math.round(Math.max(width, height) * scale));
    return smaller.size < photo.size ? smaller : photo;
  } catch {
    return photo;
  }
}

const WORKING = '正在处理视频…';
const MAX_SHORT_SIDE = 1080;
const MAX_TRANSCODING_MS = 300_000;
const MAX_COVER_MS = 10_000;

const transcodings = new SerialQueue();

interface TranscodeOptions {
  /** Tells the user that the video is being processed. */
  showNotice?: boolean;
}

/**
 * Converts a video to H.264 with at most 1080p, which plays everywhere. Returns the original if that fails.
 * Never throws. Only one video is converted at a time.
 */
export const transcodeVideo = (video: LocalFile, { showNotice = true }: TranscodeOptions = {}) =>
  transcodings.run(() => transcode(video, showNotice));

const logTranscoding = (text: string) => console.debug(`KelvaroVideoTranscode: ${text}`);

async function transcode(video: LocalFile, showNotice: boolean): Promise<LocalFile> {
  const info = await readMp4VideoInfo(video);
  if (info?.codec === 'avc1' || info?.codec === 'avc3') return video;
  if (showNotice) showToast(WORKING, 'info', MAX_TRANSCODING_MS);
  const start = performance.now();
  try {
    const h264 = await toH264(video, MAX_SHORT_SIDE, AbortSignal.timeout(MAX_TRANSCODING_MS));
    if (!h264?.size) {
      logTranscoding('转码未产出文件，按原文件发送');
      return video;
    }
    const spent = Math.round(performance.now() - start);
    logTranscoding(`${info?.codec ?? 'unknown'} → H.264 ${spent}ms ${video.size}B → ${h264.size}B`);
    return LocalFile.from(h264, `px_send_video_h264_${Date.now()}.mp4`);
  } catch (error) {
    const isLate = isTimeout(error);
    logTranscoding(isLate ? '转码超时，按原文件发送' : `转码失败（${error}），按原文件发送`);
    return video;
  } finally {
    if (toasts.current?.text === WORKING) hideToast();
  }
}

/** The first frame of a video; undefined if it takes too long or fails. */
export async function makeVideoCover(video: LocalFile): Promise<LocalFile | undefined> {
  try {
    const cover = await videoCover(video, 1280, 88, AbortSignal.timeout(MAX_COVER_MS));
    return cover && LocalFile.from(cover, `px_video_cover_${Date.now()}.jpeg`);
  } catch (error) {
    console.debug(`KelvaroVideoThumbnailService: 抽帧失败（${error}）`);
    return undefined;
  }
}

/** Returns up to `limit` items whose keys are not taken yet. Items without a key are never duplicates. */
export function pickDistinctAssets<Item>(
  limit: number,
  picked: readonly Item[],
  takenKeys: Iterable<string | undefined>,
  keyOf: (item: Item) => string | undefined,
): Item[] {
  const taken = new Set(takenKeys);
  const isNew = (item: Item) => {
    const key = keyOf(item);
    if (key === undefined) return true;
    if (taken.has(key)) return false;
    taken.add(key);
    return true;
  };
  return picked.filter(isNew).slice(0, Math.max(0, limit));
}

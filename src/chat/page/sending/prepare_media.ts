import type { MessageContent } from '@/chat_service/sending/message_sending';
import { AppError } from '@/core/values/errors';
import { platformName } from '@/platform/device';
import { LocalFile } from '@/platform/files';
import { encodeJpeg, pictureSize } from '@/platform/pictures';
import { videoDuration } from '@/platform/video';
import { makeVideoCover, transcodeVideo } from '@/ui_kit/files/media_preparation';
import { detectMediaType, withExtension } from '@/ui_kit/files/media_type';

/** A picked or recorded file, before conversion. */
export interface PickedMedia {
  kind: 'image' | 'video' | 'file';
  file: LocalFile;
}

export const isPicked = (content: { kind: string }): content is PickedMedia => content.kind in EMPTY_TEXTS;

const MEGABYTE = 2 ** 20;
const LARGEST_FILE = 100 * MEGABYTE;
/** Larger pictures are scaled down. */
const LARGE_PICTURE = 20 * MEGABYTE;
const LONGEST_SIDE = 2560;
const QUALITY = 85;

const EMPTY_TEXTS = {
  image: '图片文件异常，请重试',
  video: '视频文件异常，请重试',
  file: '文件为空，无法发送',
};

/** Checks and converts a picked file. Throws an error with a text for the user. */
export async function prepareMedia({ kind, file }: PickedMedia): Promise<MessageContent> {
  await file.requireReadable();
  if (!file.size) throw new AppError(EMPTY_TEXTS[kind]);
  if (kind === 'image') return prepareImage(file);
  if (kind === 'video') return prepareVideo(file);
  if (file.size > LARGEST_FILE) throw new AppError('文件超过 100MB，暂不支持发送');
  return { kind, file };
}

async function prepareImage(picked: LocalFile): Promise<MessageContent> {
  const type = await detectMediaType(picked);
  const isUnsupported = platformName() === 'ohos' && type !== 'jpg' && type !== 'png';
  let file = withExtension(picked, type);
  if (type && (isUnsupported || picked.size > LARGE_PICTURE)) {
    const jpeg = await encodeJpeg(picked, LONGEST_SIDE, QUALITY).catch(() => undefined);
    if (jpeg) file = LocalFile.from(jpeg, `px_send_image_${Date.now()}.jpg`);
    else if (isUnsupported) throw new AppError('暂不支持该图片格式，请换一张再发');
  }
  const size = await pictureSize(file).catch(() => {
    throw new AppError('图片无法显示，请换一张再发');
  });
  return { kind: 'image', file, ...size };
}

/** Videos are transcoded later, when the message is in the chat already, unless the file is too large. */
async function prepareVideo(picked: LocalFile): Promise<MessageContent> {
  const playable = picked.size > LARGEST_FILE ? await transcodeVideo(picked) : picked;
  const file = withExtension(playable, await detectMediaType(playable));
  const [cover, duration] = await Promise.all([makeVideoCover(file), videoDuration(file).catch(() => 0)]);
  return {
    kind: 'video',
    file,
    seconds: Math.max(1, Math.floor(duration)),
    cover: cover ?? (await darkCover()),
    ...(cover && (await pictureSize(cover).catch(() => undefined))),
  };
}

/** The cover for a video that this browser cannot decode. */
async function darkCover(): Promise<LocalFile> {
  const pixel = new ImageData(new Uint8ClampedArray([40, 40, 48, 255]), 1, 1);
  const jpeg = await encodeJpeg(await createImageBitmap(pixel), 1, QUALITY);
  return LocalFile.from(jpeg, 'px_video_cover_fallback.jpg');
}

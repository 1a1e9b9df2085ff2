import { AppError } from '@/core/values/errors';
import { withTimeout } from '@/core/values/tasks';
import { platformName } from '@/platform/device';
import { LocalFile, saveFile } from '@/platform/files';
import { askHost, type HostMethods } from '@/platform/host_channels';
import { isAllowed, KelvaroPermission, requestPermission } from '@/platform/permissions';
import { encodeJpeg, encodePng } from '@/platform/pictures';

const PICTURE_EXTENSIONS = ['.jpg', '.jpeg', '.png', '.gif', '.webp', '.heic', '.heif', '.bmp'];
const OHOS_TIMEOUT_MS = 20_000;

/**
 * Saves a picture to the phone's album, in a format that every album supports. Returns whether it was saved.
 */
export async function saveImageToAlbum(file: LocalFile): Promise<boolean> {
  await requireAlbum();
  await requireFile(file, '图片文件不存在');
  const extension = extensionOf(file);
  const asItIs = () =>
    named(file, 'kelvaro_image', PICTURE_EXTENSIONS.includes(extension) ? extension : '.jpg');

  if (platformName() === 'ohos' && (await give(asItIs(), 'saveImageToGallery'))) return true;
  const isPng = extension === '.png';
  const encoded = await (isPng ? encodePng(file) : encodeJpeg(file, Number.POSITIVE_INFINITY, 96)).catch(
    () => undefined,
  );
  const copy = encoded ? named(encoded, 'kelvaro_image', isPng ? '.png' : '.jpg') : asItIs();
  return give(copy, 'saveImageToGallery');
}

export async function saveVideoToAlbum(file: LocalFile): Promise<boolean> {
  await requireAlbum();
  await requireFile(file, '视频文件不存在');
  const extension = extensionOf(file);
  const isKnown = extension !== '' && extension !== '.data';
  return give(named(file, 'kelvaro_video', isKnown ? extension : '.mp4'), 'saveVideoToGallery');
}

async function requireAlbum() {
  const state = await requestPermission(KelvaroPermission.photosAddOnly);
  if (!isAllowed(state)) throw new AppError('没有保存到相册的权限');
}

const requireFile = (file: LocalFile, message: string) =>
  file.requireReadable().catch(() => {
    throw new AppError(message);
  });

const extensionOf = ({ name }: LocalFile) => /\.[^.]*$/.exec(name.trim())?.[0].toLowerCase() ?? '';

const named = (blob: Blob, prefix: string, extension: string) =>
  LocalFile.from(blob, `${prefix}_${Date.now()}${extension}`);

/** Files that the album does not accept are saved to the phone's files. */
async function give(file: LocalFile, method: keyof HostMethods['kelvaro/media_save']): Promise<boolean> {
  const save = async () =>
    (await askHost('kelvaro/media_save', method, { filePath: file, fileName: file.name })) === true ||
    saveFile(file);
  if (platformName() !== 'ohos') return save();
  return withTimeout(save(), OHOS_TIMEOUT_MS).catch(() => false);
}

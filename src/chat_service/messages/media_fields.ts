import { type ChatElem, elemTypes, type ImageElem, type ImageVersion } from '@/platform/chat_sdk/records';
import type { ChatMessage } from './chat_message';

type MediaFields = Pick<
  ChatMessage,
  | 'localPath'
  | 'url'
  | 'previewUrl'
  | 'width'
  | 'height'
  | 'thumbnailPath'
  | 'fileName'
  | 'fileSize'
  | 'duration'
  | 'mediaKey'
>;

const FULL = 0;
const THUMBNAIL = 1;
const LARGE = 2;

/** The addresses, paths and sizes of the files of a message. */
export function mediaFields({ elemType, elem }: ChatElem): MediaFields {
  const none = { fileSize: 0, duration: 0 };
  switch (elemType) {
    case elemTypes.image:
      return { ...none, ...pictureFields(elem) };
    case elemTypes.sound:
      return {
        ...none,
        localPath: elem.path || undefined,
        url: elem.url || undefined,
        duration: elem.duration,
        mediaKey: keyOf('voice', elem.id),
      };
    case elemTypes.video:
      return {
        localPath: elem.path || undefined,
        url: elem.url || undefined,
        previewUrl: elem.snapshotUrl || undefined,
        width: elem.snapshotWidth || undefined,
        height: elem.snapshotHeight || undefined,
        thumbnailPath: elem.snapshotPath || undefined,
        fileSize: elem.size,
        duration: elem.duration,
        mediaKey: keyOf('video', elem.id),
      };
    case elemTypes.file:
      return {
        ...none,
        localPath: elem.path || undefined,
        url: elem.url || undefined,
        // Characters that turn the direction of writing make "gnp.exe" read "exe.png".
        fileName: elem.name.replace(/\p{Bidi_Control}/gu, '') || undefined,
        fileSize: elem.size,
        mediaKey: keyOf('file', elem.id),
      };
    default:
      return none;
  }
}

/** The first available version of a picture. */
export const pictureVersion = ({ images }: ImageElem, ...types: ImageVersion['type'][]) =>
  types.map((type) => images.find((version) => version.type === type && version.url.trim())).find(Boolean);

function pictureFields(elem: ImageElem): Partial<MediaFields> {
  const shown = pictureVersion(elem, THUMBNAIL, LARGE, FULL);
  const whole = pictureVersion(elem, FULL, THUMBNAIL, LARGE);
  const full = elem.images.find(({ type }) => type === FULL);
  return {
    localPath: elem.path || undefined,
    url: shown?.url,
    previewUrl: pictureVersion(elem, LARGE)?.url,
    width: whole?.width || undefined,
    height: whole?.height || undefined,
    thumbnailPath: shown?.localPath || undefined,
    mediaKey: keyOf('image', full?.id),
  };
}

const keyOf = (kind: string, id = '') => (id.trim() ? `im_${kind}_${id.trim()}` : undefined);

import { isVideoFile } from '@/ui_kit/files/media_type';
import {
  capturePhoto,
  captureVideo,
  openResourcePicker,
  type PickResult,
  pickFiles,
  reportPickFailure,
} from '@/ui_kit/files/resource_picker';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { PickedMedia } from './prepare_media';

export type AttachmentSource = 'album' | 'camera' | 'record' | 'file';

const MOST_FROM_ALBUM = 9;

const pickers: Record<AttachmentSource, (scope: ScreenScope) => Promise<PickResult>> = {
  album: (scope) => openResourcePicker(scope, { maxCount: MOST_FROM_ALBUM, withVideos: true }),
  camera: capturePhoto,
  record: captureVideo,
  file: pickFiles,
};

/** Lets the user pick files or take a picture. Returns none after a cancellation or an error, which is shown. */
export async function pickAttachments(scope: ScreenScope, source: AttachmentSource): Promise<PickedMedia[]> {
  const result = await pickers[source](scope);
  if (result.status !== 'selected' && result.status !== 'cancelled') await reportPickFailure(result);
  return Promise.all(result.items.map(async ({ file }) => ({ kind: await kindOf(file, source), file })));
}

async function kindOf(file: PickedMedia['file'], source: AttachmentSource): Promise<PickedMedia['kind']> {
  if (source === 'file') return 'file';
  if (source === 'camera') return 'image';
  return source === 'record' || (await isVideoFile(file)) ? 'video' : 'image';
}

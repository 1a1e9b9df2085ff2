import { accountCopy } from '@/core/storage/device_copy';
import { objectOf, textOf } from '@/core/values/readers';
import type { ProfileImageKind } from '@/people/own_profile';
import type { LocalFile } from '@/platform/files';
import { dropFiles, keepFile, newFileId, readKeptFile } from '@/ui_kit/files/kept_files';

/** The avatar or cover that is being uploaded. Stored, so that a reload or a change of account does not lose it. */
const unfinished = accountCopy<{ kind: ProfileImageKind; localId: string } | undefined>(
  'picture_upload',
  (stored) => {
    const { kind, localId } = objectOf(stored);
    return { kind: textOf(kind) as ProfileImageKind, localId: textOf(localId) };
  },
);

function end(localId: string) {
  dropFiles([localId]);
  if (unfinished.read()?.localId === localId) unfinished.keep(undefined);
}

/** Stores the picture until the returned function is called. */
export function keepDuringUpload(kind: ProfileImageKind, picture: LocalFile): () => void {
  const localId = newFileId();
  void keepFile(localId, picture);
  unfinished.keep({ kind, localId });
  return () => end(localId);
}

/** Forgets the upload, because the user has chosen another picture. */
export function abandonUpload(kind: ProfileImageKind) {
  const upload = unfinished.read();
  if (upload?.kind === kind) end(upload.localId);
}

let hasResumed = false;

/** Continues an upload that the end of the last page load has interrupted. If it fails, the next start retries it. */
export async function resumeUpload() {
  if (hasResumed) return;
  hasResumed = true;
  const upload = unfinished.read();
  const file = upload && (await readKeptFile(upload.localId));
  if (!file) return;
  const { uploadChosenImage } = await import('@/ui_kit/files/crop_and_upload');
  const { PictureChoice } = await import('./picture_choice');
  const picture = await uploadChosenImage(file, upload.kind);
  if (picture) await new PictureChoice().save(upload.kind, picture);
  end(upload.localId);
}

import { type LocalFile, saveFile } from '@/platform/files';
import { safeFileName } from './file_kinds';
import { type PickResult, runGuardedPick } from './resource_picker';

/** Puts a copy where the user finds it: selected when saved, cancelled when the user backed out. */
export const saveFileToPhone = (file: LocalFile, fileName: string): Promise<PickResult> =>
  runGuardedPick(async () => ((await saveFile(file, safeFileName(fileName, file.name))) ? [{ file }] : []));

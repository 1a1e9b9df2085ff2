import { fileStore } from '@/platform/file_store';

/** Turns a stored video into one that every phone can play. If that fails, the video stays as it was. */
export async function makePlayable(path: string): Promise<void> {
  try {
    const video = await fileStore.read(path);
    if (!video) return;
    const { transcodeVideo } = await import('@/ui_kit/files/media_preparation');
    const playable = await transcodeVideo(video);
    if (playable !== video) await fileStore.write(path, playable, playable.name);
  } catch {
    // Sending it reports what is wrong with it.
  }
}

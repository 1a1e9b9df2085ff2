import { mediaCache } from '@/core/storage/media_cache';
import type { DownloadOptions } from '@/core/storage/media_download';
import type { LocalFile } from '@/platform/files';
import { openFilePreview } from '@/ui_kit/files/file_open_sheet';
import { showTextDetail } from '@/ui_kit/overlays/text_detail';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { openImageViewer, openVideoViewer } from '@/ui_kit/viewers';
import { originOf, type SavedMessage } from './saved_message';

/** Opens a text, picture, video or file. Files are downloaded once and then cached. */
export async function openSavedMessage(message: SavedMessage): Promise<void> {
  const { kind, fromName, text, transfer, mediaUrls, fileName, fileSize } = message;
  if (kind === 'text') {
    await showTextDetail({ title: fromName, subtitle: originOf(message), text });
    return;
  }
  if (transfer === 'failed') return showWarningToast('内容转存失败，暂时无法打开');
  if (!mediaUrls.length) return showWarningToast('收藏内容暂时不可用');
  const load = () => fetchSavedMedia(message);
  if (kind === 'image') await openImageViewer({ load });
  else if (kind === 'video') await openVideoViewer({ load });
  else {
    const download = (onProgress: DownloadOptions['onProgress']) => fetchSavedMedia(message, { onProgress });
    await openFilePreview({ fileName, fileSize, download });
  }
}

/** Falls back to the copy in the chat if the backend's own copy cannot be loaded. */
export async function fetchSavedMedia(
  { id, mediaUrls }: SavedMessage,
  options?: DownloadOptions,
): Promise<LocalFile> {
  const [first = '', second] = mediaUrls;
  const fetchFrom = (url: string) =>
    mediaCache.fetchCachedMedia(
      { url, namespace: 'message_favorite_media', cacheKey: id, scope: 'account' },
      options,
    );
  try {
    return await fetchFrom(first);
  } catch (error) {
    if (!second) throw error;
    return fetchFrom(second);
  }
}

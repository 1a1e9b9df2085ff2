import type { Moment, MomentMedia } from '@/community/records';
import { activeAccountId } from '@/core/storage/cache_store';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { openGallery, openVideoViewer } from '@/ui_kit/viewers';
import { pictureItem } from '@/ui_kit/viewers/picture_item';

/** Opens the viewer at the tapped picture, or plays the tapped video. */
export async function openMomentMedia({ id, media }: Moment, index: number) {
  const tapped = media[index];
  if (!tapped) return;
  const requestOf = (item: MomentMedia): MediaRequest => ({
    url: item.url,
    namespace: 'community_media',
    cacheKey: `${id}:${media.indexOf(item)}`,
    scope: activeAccountId() ? 'account' : 'global',
  });
  if (tapped.isVideo) {
    if (!tapped.url) return;
    await openVideoViewer({ title: '视频', load: () => mediaCache.fetchCachedMedia(requestOf(tapped)) });
    return;
  }
  const pictures = media.filter(({ isVideo }) => !isVideo);
  await openGallery(
    pictures.map((picture) => pictureItem('图片', requestOf(picture))),
    pictures.indexOf(tapped),
  );
}

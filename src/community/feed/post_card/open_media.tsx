import type { Moment, MomentMedia } from '@/community/records';
import { activeAccountId } from '@/core/storage/cache_store';
import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { type GalleryItem, openGallery, openVideoViewer } from '@/ui_kit/viewers';

/** Shows the pictures of a moment large, beginning with the tapped one, or plays the tapped film. */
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
  const items = pictures.map(
    (picture): GalleryItem => ({
      title: '图片',
      buildContent: () => <NetworkImageView {...requestOf(picture)} fit="contain" className="size-full" />,
      fetchFile: () => mediaCache.fetchCachedMedia(requestOf(picture)),
    }),
  );
  await openGallery(items, pictures.indexOf(tapped));
}

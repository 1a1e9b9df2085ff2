import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { NetworkImageView } from '../media/network_image_view';
import type { GalleryItem } from './gallery_viewer';
import { BrokenPicture, LoadingPicture } from './picture_states';

/** A picture from a web address that can be enlarged and saved. */
export const pictureItem = (title: string, picture: MediaRequest): GalleryItem => ({
  title,
  buildContent: () => (
    <NetworkImageView
      {...picture}
      fit="contain"
      placeholder={<LoadingPicture />}
      fallback={<BrokenPicture />}
      className="size-full"
    />
  ),
  fetchFile: () => mediaCache.fetchCachedMedia(picture),
});

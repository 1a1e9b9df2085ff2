import type { MediaRequest } from '@/core/storage/media_cache';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { openGallery } from '@/ui_kit/viewers';
import { pictureItem } from '@/ui_kit/viewers/picture_item';

interface PictureGalleryProps {
  /** The cache namespace of the pictures. */
  namespace: string;
  pictures: readonly { url: string; title: string; note?: string }[];
}

/** Thumbnails that open the picture viewer. */
export function PictureGallery({ namespace, pictures }: PictureGalleryProps) {
  const requestOf = (url: string): MediaRequest => ({
    url,
    namespace,
    // Only the path identifies a picture, as the signature changes each time.
    cacheKey: url.replace(/\?.*/, ''),
    scope: 'account',
  });
  const show = (place: number) =>
    openGallery(
      pictures.map(({ url, title }) => pictureItem(title, requestOf(url))),
      place,
    );
  return (
    <div className="flex flex-wrap gap-10">
      {pictures.map(({ url, title, note }, place) => (
        <Tappable key={place} label={title} onTap={() => show(place)} className="w-88 text-start">
          <NetworkImageView {...requestOf(url)} className="size-88 rounded-12 bg-page-background" />
          <span className="mt-5 block text-10 text-secondary">{title}</span>
          {note && <span className="block text-10 text-secondary tabular-nums">{note}</span>}
        </Tappable>
      ))}
    </div>
  );
}

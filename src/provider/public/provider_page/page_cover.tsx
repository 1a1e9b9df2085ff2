/*
 * Shows the cover and the shop's pictures as a carousel made of two layers. The visible slides lie
 * behind the page, while an empty scroller in front takes the swipes and taps. On each scroll
 * event the front layer moves the slides through the shared `strip` ref and reports the index,
 * which comes back to the cover as a prop for its counter. Slides, tap areas and gallery items use
 * the same order, so one index fits them all.
 */
import { type RefObject, type UIEvent, useRef } from 'react';
import { mediaCache } from '@/core/storage/media_cache';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { DeferredContent } from '@/ui_kit/motion/deferred_content';
import { useFirstAppearance } from '@/ui_kit/motion/first_appearance';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import { type GalleryItem, openGallery } from '@/ui_kit/viewers';
import { pictureItem } from '@/ui_kit/viewers/picture_item';
import { ProviderCoverView, presetOfCover } from '../provider_cover';
import { type PublicProviderDetail, shopMediaUrls } from '../public_provider';

/** How far the content overlaps the cover, in pixels. */
export const COVER_OVERLAP = 114;

/**
 * Takes 32% of the screen height, kept between 220 and 280 pixels: a height of 800 gives 256, 640
 * gives 220 and 900 gives 280. The safe area is added outside these limits.
 */
export const providerCoverHeight = () =>
  `calc(${Math.min(Math.max(screen.height * 0.32, 220), 280)}px + env(safe-area-inset-top, 0px))`;

/** The cache namespace of the page's pictures, shared with the gallery. */
export const PROVIDER_MEDIA = 'public_provider_detail_media';

interface PageCoverProps {
  detail: PublicProviderDetail;
  /** The index of the visible slide. */
  index: number;
  /**
   * Must be the same ref that `CoverTouchArea` gets, as that component writes the transform. No
   * style is set on the element here, so rendering again does not reset the position.
   */
  strip: RefObject<HTMLDivElement | null>;
}

/** The provider's cover and pictures behind the page. `CoverTouchArea` swipes them. */
export function PageCover({ detail: { shop }, index, strip }: PageCoverProps) {
  const zoom = useRef<HTMLDivElement>(null);
  useFirstAppearance(() => {
    if (prefersReducedMotion()) return;
    // The second `?.` skips the zoom where the Web Animations API is missing. It ends at scale 1,
    // the normal size, so nothing has to be cleaned up.
    zoom.current?.animate?.([{ scale: 1.08 }, { scale: 1 }], {
      duration: 900,
      easing: 'cubic-bezier(0.23, 1, 0.32, 1)',
    });
  });

  // The cover is slide 0 and these follow it, so three pictures count from 1/4 to 4/4.
  const media = shopMediaUrls(shop);
  return (
    <>
      <div ref={zoom} className="size-full bg-header-gradient-top">
        <div ref={strip} className="flex size-full *:size-full *:shrink-0">
          <ProviderCoverView cover={shop} />
          <DeferredContent placeholder={null}>
            {media.map((url, place) => (
              <NetworkImageView key={place} url={url} namespace={PROVIDER_MEDIA} />
            ))}
          </DeferredContent>
        </div>
      </div>
      <div className="absolute inset-0 bg-linear-to-b from-black/32 via-transparent via-52% to-page-background" />
      {media.length > 0 && (
        <span
          className="absolute right-16 rounded-full bg-black/45 px-8 py-3 text-11 font-bold text-white tabular-nums"
          style={{ bottom: COVER_OVERLAP + 10 }}
        >
          {index + 1}/{media.length + 1}
        </span>
      )}
    </>
  );
}

interface TouchAreaProps extends Omit<PageCoverProps, 'index'> {
  /** Called when another slide becomes visible. */
  onIndex: (index: number) => void;
}

/**
 * Lies over the cover, in the gap of the list. It is an empty carousel that the one behind follows, so that the
 * browser itself tells a swipe from a scroll.
 */
export function CoverTouchArea({ detail, strip, onIndex }: TouchAreaProps) {
  const items = galleryOf(detail);
  // Fires many times during a swipe, so `onIndex` can get the same index repeatedly. Rounding
  // switches at the halfway point: with a width of 390, a scroll of 200 already gives 1.
  const follow = ({ currentTarget: { scrollLeft, clientWidth } }: UIEvent<HTMLDivElement>) => {
    // Written straight to the element, so the slides follow the finger without waiting for a
    // render. `PageCover` must be mounted by then.
    strip.current!.style.transform = `translateX(${-scrollLeft}px)`;
    onIndex(Math.round(scrollLeft / clientWidth));
  };
  return (
    <div
      data-testid="provider-cover"
      className="no-scrollbar absolute inset-x-0 top-0 flex h-(--cover-gap) snap-x snap-mandatory overflow-x-auto overflow-y-hidden"
      onScroll={follow}
    >
      {items.map((_, place) => (
        <Tappable
          key={place}
          label={`查看图片 ${place + 1}`}
          className="size-full shrink-0 snap-center snap-always"
          onTap={() => openGallery(items, place)}
        />
      ))}
    </div>
  );
}

function galleryOf({ shop, displayName }: PublicProviderDetail): GalleryItem[] {
  const title = displayName || '图片';
  // The cover has to come first, so that an item's place equals that of its slide. For a preset
  // cover `fetchFile` stays undefined.
  const cover: GalleryItem = {
    title,
    buildContent: () => <ProviderCoverView cover={shop} fit="contain" className="size-full" />,
    fetchFile: presetOfCover(shop) ? undefined : () => fetchPicture(shop!.coverUrl),
  };
  return [cover, ...shopMediaUrls(shop).map((url) => pictureItem(title, { url, namespace: PROVIDER_MEDIA }))];
}

const fetchPicture = (url: string) => mediaCache.fetchCachedMedia({ url, namespace: PROVIDER_MEDIA });

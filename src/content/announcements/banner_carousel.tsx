import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { useSlideShow } from '@/ui_kit/motion/slide_show';
import AnnouncementIcon from '~icons/ic/round-campaign';
import type { AnnouncementBanner } from './announcement';

interface BannerCarouselProps {
  banners: readonly AnnouncementBanner[];
  onOpen: (banner: AnnouncementBanner) => void;
}

/** Rotates through the pinned announcements. Takes no space without any. */
export function AnnouncementBannerCarousel({ banners, onOpen }: BannerCarouselProps) {
  const { index, show, grab } = useSlideShow<HTMLElement>(banners.length);
  if (!banners.length) return null;
  return (
    <section
      ref={grab}
      aria-label="置顶公告"
      className="relative mx-16 mt-8 mb-18 h-[max(48px,(100vw-32px)/2.5+clamp(0px,(1rem-16px)*2.125,34px))] shrink-0 touch-pan-y"
    >
      {banners.map((banner, place) => (
        <div
          key={banner.id}
          inert={place !== index}
          className={`absolute inset-0 transition-[opacity,scale] duration-420 motion-reduce:transition-none ${
            place === index ? '' : 'scale-96 opacity-0'
          }`}
        >
          <AnnouncementBannerCard banner={banner} onTap={() => onOpen(banner)} />
        </div>
      ))}
      {banners.length > 1 && (
        <div className="absolute end-13 bottom-7 flex">
          {banners.map(({ id, title }, place) => (
            <Tappable
              key={id}
              label={title}
              aria-current={place === index}
              onTap={() => show(place)}
              quiet={place === index}
              className="tap p-3"
            >
              <span
                className={`block h-3 rounded-full transition-[width] duration-300 ${
                  place === index ? 'w-16 bg-linear-to-r from-[#c4b5fd] to-[#f9a8d4]' : 'w-8 bg-white/38'
                }`}
              />
            </Tappable>
          ))}
        </div>
      )}
    </section>
  );
}

interface BannerCardProps {
  banner: AnnouncementBanner;
  onTap: () => void;
}

const AnnouncementBannerCard = ({ banner: { title, coverUrl }, onTap }: BannerCardProps) => (
  <Tappable
    label={`公告横幅，${title}`}
    onTap={onTap}
    press="shrink"
    className="relative size-full overflow-hidden rounded-[18px] bg-surface text-start text-white shadow-float"
  >
    <NetworkImageView
      url={coverUrl}
      namespace="announcement_banner"
      placeholder={
        <span className="flex size-full items-center justify-center text-tertiary">
          <AnnouncementIcon className="size-26" />
        </span>
      }
      className="size-full"
    />
    <span className="absolute inset-0 flex flex-col items-start justify-between bg-linear-to-b from-transparent via-black/2 via-45% to-black/62 p-16">
      <span className="rounded-6 bg-linear-to-r from-[#8b5cf6] to-[#ec4899] px-8 py-3 text-[0.5625rem] leading-[1.2] font-bold">
        置顶公告
      </span>
      <span className="mb-4 line-clamp-2 text-16 leading-[1.25] font-extrabold text-shadow-[0_1px_6px_#0006]">
        {title}
      </span>
    </span>
  </Tappable>
);

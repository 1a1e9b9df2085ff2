import { observer } from 'mobx-react-lite';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { UploadEntry } from '@/ui_kit/files/upload_entry';
import { slide, useGesture } from '@/ui_kit/gestures';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { ProviderCoverView } from '../../public/provider_cover';
import { PicturePlaceholder } from '../../public/provider_page/picture_placeholder';
import type { PageEditorScreen } from './page_editor_screen';

/** The visible slide, with controls. */
interface Preview {
  strip: RefObject<HTMLDivElement | null>;
  index: number;
  show: (index: number) => void;
  /** A `ref` for elements that can be swiped. */
  swipe: (element: HTMLDivElement) => () => void;
}

export function usePreview(count: number): Preview {
  const strip = useRef<HTMLDivElement>(null);
  const [chosen, show] = useState(0);
  const index = Math.min(chosen, count - 1);
  const stand = (dx = 0, ms?: number) =>
    slide(strip.current, `translateX(calc(${-100 * index}% + ${dx}px))`, ms);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `stand` is another one each time
  useLayoutEffect(() => stand(), [index]);
  const swipe = useGesture<HTMLDivElement>({
    take: ({ dx, dy }) => count > 1 && Math.abs(dx) > Math.abs(dy),
    move: ({ dx }) => stand(dx, 0),
    end({ dx, vx }, cancelled) {
      const way = dx + vx * 200;
      const isFar = !cancelled && Math.abs(way) > strip.current!.clientWidth / 2;
      const next = Math.min(Math.max(isFar ? index - Math.sign(way) : index, 0), count - 1);
      if (next === index) stand();
      else show(next);
    },
  });
  return { strip, index, show, swipe };
}

interface PagePreviewProps {
  screen: PageEditorScreen;
  preview: Preview;
}

/** The cover and the pictures as buyers will see them. */
export const PagePreview = observer(({ screen, preview }: PagePreviewProps) => (
  <>
    <div ref={preview.strip} className="flex size-full bg-header-gradient-top *:size-full *:shrink-0">
      <ProviderCoverView cover={screen.cover} placeholder={<PicturePlaceholder />} />
      {screen.pictures.entries.map((image) => (
        <Slide key={image.key} image={image} />
      ))}
    </div>
    <div className="absolute inset-0 bg-linear-[#00000014,transparent_50%,color-mix(in_srgb,var(--color-page-background)_38%,transparent)_84%,var(--color-page-background)] dark:bg-linear-[#00000033,transparent_50%,color-mix(in_srgb,var(--color-page-background)_38%,transparent)_84%,var(--color-page-background)]" />
  </>
));

const Slide = ({ image: { file, stored } }: { image: UploadEntry }) =>
  file ? (
    <img src={file.address} alt="" draggable={false} className="object-cover" />
  ) : (
    <NetworkImageView
      url={stored?.url}
      namespace="form_picture"
      cacheKey={stored?.ossId}
      placeholder={<PicturePlaceholder />}
    />
  );

interface PreviewCardProps {
  name: string;
  avatar: string | undefined;
  slideCount: number;
  preview: Preview;
}

/** The card at the bottom of the cover. Swiping it or the cover changes the slide. */
export const PreviewCard = ({ name, avatar, slideCount, preview }: PreviewCardProps) => (
  <div ref={preview.swipe} className="-mt-(--cover-gap) flex items-end gap-14 pt-(--cover-gap)">
    <NetworkImageView
      url={avatar}
      namespace="provider_editor_avatar"
      placeholder={
        <span className="flex size-full items-center justify-center bg-accent-tint text-[1.5rem] font-bold text-accent">
          {firstLetter(name, '大')}
        </span>
      }
      className="size-76 rounded-full border-3 border-surface bg-surface shadow-float"
    />
    <div className="min-w-0 grow [text-shadow:0_0_4px_var(--color-page-background),0_0_12px_var(--color-page-background)]">
      <h1 className="truncate text-[1.125rem] font-bold">{name.trim() || '大神'}</h1>
      <p className="mt-2 text-11 text-secondary">宣传页预览</p>
      <div className="mt-8 flex flex-wrap gap-5">
        {Array.from({ length: slideCount }, (_, place) => {
          const isShown = place === preview.index;
          return (
            <Tappable
              key={place}
              label={`第 ${place + 1} 张`}
              aria-current={isShown}
              onTap={() => preview.show(place)}
              className={`h-6 rounded-full transition-all after:absolute after:-inset-x-2 after:-inset-y-12 relative ${
                isShown ? 'w-18 bg-accent' : 'w-6 bg-(--text-color-tertiary)/40'
              }`}
            />
          );
        })}
      </div>
    </div>
    <span className="shrink-0 text-11 text-secondary tabular-nums">
      {preview.index + 1}/{slideCount}
    </span>
  </div>
);

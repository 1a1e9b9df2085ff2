import { useLayoutEffect, useRef } from 'react';
import { slide, useGesture } from '@/ui_kit/gestures';
import type { CommunitySections } from './sections';

const SLIDE_MS = 260;
/** The speed of a flick, in pixels per millisecond. It turns the page at any distance. */
const FLICK = 0.3;

/**
 * Slides between two halves, with the finger and when the section changes. Returns the refs of the frame that takes
 * the gesture and of the strip that moves.
 */
export function useSectionSlide(sections: CommunitySections) {
  const strip = useRef<HTMLDivElement>(null);
  const { showsVideos, hasVideos } = sections;
  const settle = (ms: number) => slide(strip.current, sections.showsVideos ? 'translateX(-50%)' : 'none', ms);

  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves when the section has changed
  useLayoutEffect(() => {
    settle(isFirst.current ? 0 : SLIDE_MS);
    isFirst.current = false;
  }, [showsVideos]);

  const frame = useGesture<HTMLDivElement>({
    take: ({ dx, dy }) => {
      const isOurs = hasVideos && Math.abs(dx) > 1.5 * Math.abs(dy) && dx > 0 === showsVideos;
      if (isOurs) sections.prepareVideos();
      return isOurs;
    },
    move: ({ dx }) => {
      const way = showsVideos ? Math.max(0, dx) : Math.min(0, dx);
      slide(strip.current, `translateX(calc(${showsVideos ? '-50%' : '0%'} + ${way}px))`, 0);
    },
    end: ({ dx, vx }, cancelled) => {
      const ahead = showsVideos ? 1 : -1;
      const isFar = dx * ahead > (strip.current?.offsetWidth ?? 0) / 4 && vx * ahead > -FLICK;
      if (!cancelled && (isFar || vx * ahead > FLICK)) sections.show(!showsVideos);
      settle(SLIDE_MS);
    },
  });
  return { frame, strip };
}

import { useLayoutEffect, useRef, useState } from 'react';
import { useSlideShow } from '@/ui_kit/motion/slide_show';
import { EASE_OUT } from '@/ui_kit/theme/easing';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import { GroupsBannerSlideCard, groupsBannerSlides } from './banner_card';

const FLIP_MS = 780;
/** The point of the animation at which the card stands on edge and its content changes. */
const SWAP = 6 / 13;

const tilted = (degrees: number) => ({
  transform: `perspective(1000px) rotateX(${degrees}deg) scale(0.94)`,
  opacity: 0,
  offset: SWAP,
});
const flat = { transform: 'perspective(1000px)', opacity: 1 };
const FLIP: Keyframe[] = [
  { ...flat, easing: 'cubic-bezier(0.42, 0, 1, 1)' },
  tilted(-86),
  { ...tilted(86), easing: EASE_OUT },
  flat,
];

/** A flip card that advertises groups. */
export function GroupsBannerCarousel() {
  const { index: chosen, show, grab } = useSlideShow<HTMLDivElement>(groupsBannerSlides.length);
  const [shown, setShown] = useState(chosen);
  const latest = useRef(shown);
  const card = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    if (latest.current === chosen) return;
    const swap = () => {
      latest.current = chosen;
      setShown(chosen);
    };
    if (prefersReducedMotion()) return swap();
    const flip = card.current?.animate?.(FLIP, FLIP_MS);
    const timer = setTimeout(swap, FLIP_MS * SWAP);
    return () => {
      clearTimeout(timer);
      flip?.cancel();
    };
  }, [chosen]);

  return (
    <div
      ref={grab}
      className="mx-16 h-[calc(128px+clamp(0px,(1rem-16px)*4,64px))] touch-pan-y overflow-visible"
    >
      <div ref={card} className="h-full">
        <GroupsBannerSlideCard index={shown} chosen={chosen} onSelect={show} />
      </div>
    </div>
  );
}

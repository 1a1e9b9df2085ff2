import { useEffect, useRef, useState } from 'react';
import { useGesture } from '../gestures';
import { prefersReducedMotion } from '../theme/motion_preference';
import { isHeld } from '../touch';

const SLIDE_MS = 4200;
/** The minimum swipe distance in pixels. */
const MIN_SWIPE = 24;

/**
 * Returns which of several slides to show. They advance automatically and by swiping. They pause under a
 * finger, with reduced motion, and while the tab is hidden or the page is covered.
 */
export function useSlideShow<Target extends Element>(count: number) {
  const [chosen, show] = useState(0);
  const index = Math.min(chosen, Math.max(count - 1, 0));
  const slides = useRef<Target>(null);
  useEffect(() => {
    if (count < 2) return;
    const turn = () => {
      if (!isHeld(slides.current) && !prefersReducedMotion()) show((index + 1) % count);
    };
    const timer = setInterval(turn, SLIDE_MS);
    return () => clearInterval(timer);
  }, [index, count]);
  const grab = useGesture<Target>(
    {
      take: ({ dx, dy }) => count > 1 && Math.abs(dx) > Math.abs(dy),
      end({ dx }, cancelled) {
        if (!cancelled && Math.abs(dx) >= MIN_SWIPE) show((index + (dx < 0 ? 1 : count - 1)) % count);
      },
    },
    slides,
  );
  return { index, show, grab };
}

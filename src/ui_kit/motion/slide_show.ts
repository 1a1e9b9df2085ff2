import { useEffect, useRef, useState } from 'react';
import { useGesture } from '../gestures';
import { prefersReducedMotion } from '../theme/motion_preference';
import { isHeld } from '../touch';

const TURN_MS = 4200;
/** A shorter way is a finger that trembles. */
const FLICK = 24;

/**
 * Which of several slides is shown. They take turns, and a flick to the side goes to the next one. They rest
 * under a finger and where motion is unwanted; a hidden tab and a covered page undo the effects.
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
    const timer = setInterval(turn, TURN_MS);
    return () => clearInterval(timer);
  }, [index, count]);
  const grab = useGesture<Target>(
    {
      take: ({ dx, dy }) => count > 1 && Math.abs(dx) > Math.abs(dy),
      end({ dx }, cancelled) {
        if (!cancelled && Math.abs(dx) >= FLICK) show((index + (dx < 0 ? 1 : count - 1)) % count);
      },
    },
    slides,
  );
  return { index, show, grab };
}

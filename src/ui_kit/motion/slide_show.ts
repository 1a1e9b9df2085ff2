import { useEffect, useState } from 'react';
import { useGesture } from '../gestures';

const TURN_MS = 4200;
/** A shorter way is a finger that trembles. */
const FLICK = 24;

/**
 * Which of several slides is shown. They take turns, and a flick to the side goes to the next one. A hidden tab
 * and a covered page undo the effects, so there they rest.
 */
export function useSlideShow<Target extends Element>(count: number) {
  const [chosen, show] = useState(0);
  const index = Math.min(chosen, Math.max(count - 1, 0));
  useEffect(() => {
    if (count < 2) return;
    const timer = setTimeout(() => show((index + 1) % count), TURN_MS);
    return () => clearTimeout(timer);
  }, [index, count]);
  const grab = useGesture<Target>({
    take: ({ dx, dy }) => count > 1 && Math.abs(dx) > Math.abs(dy),
    end({ dx }, cancelled) {
      if (!cancelled && Math.abs(dx) >= FLICK) show((index + (dx < 0 ? 1 : count - 1)) % count);
    },
  });
  return { index, show, grab };
}

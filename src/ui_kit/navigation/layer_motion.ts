import { EASE_IN, EASE_OUT } from '../theme/easing';
import { prefersReducedMotion } from '../theme/motion_preference';
import type { PageKind } from './page';

const HIDDEN: Record<PageKind, Keyframe> = {
  page: { transform: 'translateX(100%)' },
  sheet: { transform: 'translateY(100%)' },
  dialog: { transform: 'scale(0.94)', opacity: 0 },
  overlay: { opacity: 0 },
};
const DURATION: Record<PageKind, number> = { page: 260, sheet: 240, dialog: 220, overlay: 180 };

/**
 * Animates an element in or out and calls `done` at the end. Overlays animate their entrance themselves. Without
 * motion, the element is in its final place at once, but `done` comes equally late: until then, the second tap of
 * a double tap is ignored. It would close what the first one has opened, or another page.
 */
export function move(
  element: Element | null,
  kind: PageKind,
  direction: 'in' | 'out',
  done: () => void,
  hidden = HIDDEN[kind],
) {
  if (!element?.animate) {
    done();
    return;
  }
  const isStill = (kind === 'overlay' && direction === 'in') || prefersReducedMotion();
  const motion = element.animate(framesOf(direction, hidden, isStill), {
    duration: DURATION[kind],
    // Closing pages and overlays quickly give way to the page below, which can then be tapped.
    easing: direction === 'out' && (kind === 'sheet' || kind === 'dialog') ? EASE_IN : EASE_OUT,
    fill: direction === 'in' ? 'none' : 'forwards',
  });
  motion.onfinish = done;
  motion.oncancel = done;
}

export function fade(element: Element | null, kind: PageKind, direction: 'in' | 'out') {
  element?.animate?.(framesOf(direction, { opacity: 0 }, prefersReducedMotion()), {
    duration: DURATION[kind],
    fill: direction === 'in' ? 'none' : 'forwards',
  });
}

function framesOf(direction: 'in' | 'out', hidden: Keyframe, isStill: boolean): Keyframe[] {
  const [start, end] = direction === 'in' ? [hidden, {}] : [{}, hidden];
  return [isStill ? end : start, end];
}

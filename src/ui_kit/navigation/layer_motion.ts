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
 * motion, an entrance takes equally long: taps are ignored until then, since the second tap of a double tap would
 * close the layer.
 */
export function move(
  element: Element | null,
  kind: PageKind,
  direction: 'in' | 'out',
  done: () => void,
  hidden = HIDDEN[kind],
) {
  const isStill = (kind === 'overlay' && direction === 'in') || prefersReducedMotion();
  if (!element?.animate || (isStill && direction === 'out')) {
    done();
    return;
  }
  const away = isStill ? {} : hidden;
  const frames = direction === 'in' ? [away, {}] : [{}, away];
  const motion = element.animate(frames, {
    duration: DURATION[kind],
    // Closing pages and overlays quickly give way to the page below, which can then be tapped.
    easing: direction === 'out' && (kind === 'sheet' || kind === 'dialog') ? EASE_IN : EASE_OUT,
    fill: direction === 'in' ? 'none' : 'forwards',
  });
  motion.onfinish = done;
  motion.oncancel = done;
}

export function fade(element: Element | null, kind: PageKind, direction: 'in' | 'out') {
  if (!element?.animate || prefersReducedMotion()) return;
  const frames = direction === 'in' ? [{ opacity: 0 }, {}] : [{}, { opacity: 0 }];
  element.animate(frames, { duration: DURATION[kind], fill: direction === 'in' ? 'none' : 'forwards' });
}

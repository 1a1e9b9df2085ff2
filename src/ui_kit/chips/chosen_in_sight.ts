import { useEffect, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

/** Scrolling earlier would move the neighbouring chip under the second tap of a double tap. */
const DOUBLE_TAP_MS = 350;

/**
 * Scrolls a row of chips so that the selected one is in the middle, with an animation after the first time.
 * Otherwise the row stays where the user left it, also while another page covers it.
 */
export function useScrollChosenIntoView(selected: unknown) {
  const row = useRef<HTMLDivElement>(null);
  const placed = useRef<{ selected: unknown }>(undefined);
  const glide = useRef(0);
  useLayoutEffect(() => {
    const { current } = row;
    const chip = current?.querySelector<HTMLElement>('[aria-pressed=true]');
    if (!current || !chip || placed.current?.selected === selected) return;
    const place = (behavior: ScrollBehavior) =>
      current.scrollTo({ left: chip.offsetLeft + (chip.offsetWidth - current.clientWidth) / 2, behavior });
    clearTimeout(glide.current);
    if (placed.current) {
      glide.current = window.setTimeout(
        () => place(prefersReducedMotion() ? 'instant' : 'smooth'),
        DOUBLE_TAP_MS,
      );
    } else place('instant');
    placed.current = { selected };
  });
  useEffect(() => () => clearTimeout(glide.current), []);
  return row;
}

import { useEffect, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

/** The second tap of a double tap comes within this time, and would meet the neighbour. */
const DOUBLE_TAP_MS = 350;

/**
 * For a row of chips that scrolls sideways: brings the chosen one to its middle, with a glide after the first time.
 * Between two choices the row stays where the user left it, also while another page lies over it.
 */
export function useChosenInSight(selected: unknown) {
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

import { useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

/**
 * For a row of chips that scrolls sideways: brings the chosen one to its middle, with a glide after the first time.
 * Between two choices the row stays where the user left it, also while another page lies over it.
 */
export function useChosenInSight(selected: unknown) {
  const row = useRef<HTMLDivElement>(null);
  const placed = useRef<{ selected: unknown }>(undefined);
  useLayoutEffect(() => {
    const { current } = row;
    const chip = current?.querySelector<HTMLElement>('[aria-pressed=true]');
    if (!current || !chip || placed.current?.selected === selected) return;
    current.scrollTo({
      left: chip.offsetLeft + (chip.offsetWidth - current.clientWidth) / 2,
      behavior: placed.current && !prefersReducedMotion() ? 'smooth' : 'instant',
    });
    placed.current = { selected };
  });
  return row;
}

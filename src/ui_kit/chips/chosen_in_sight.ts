import { useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

/** For a row of chips that scrolls sideways: brings the chosen one to its middle, with a glide after the first time. */
export function useChosenInSight(selected: unknown) {
  const row = useRef<HTMLDivElement>(null);
  const isPlaced = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice is what moves the row
  useLayoutEffect(() => {
    const { current } = row;
    const chip = current?.querySelector<HTMLElement>('[aria-pressed=true]');
    if (current && chip) {
      current.scrollTo({
        left: chip.offsetLeft + (chip.offsetWidth - current.clientWidth) / 2,
        behavior: isPlaced.current && !prefersReducedMotion() ? 'smooth' : 'instant',
      });
    }
    isPlaced.current = true;
  }, [selected]);
  return row;
}

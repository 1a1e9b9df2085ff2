import { useLayoutEffect, useRef } from 'react';

/** Runs once, when the component first appears. A covered page runs its other effects again when it comes back. */
export function useFirstAppearance(appear: () => void) {
  const hasAppeared = useRef(false);
  useLayoutEffect(() => {
    if (hasAppeared.current) return;
    hasAppeared.current = true;
    appear();
  });
}

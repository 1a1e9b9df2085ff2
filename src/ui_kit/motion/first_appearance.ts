import { useLayoutEffect, useRef } from 'react';

/** Runs once, when the component first appears. Other effects run again after another page has covered it. */
export function useFirstAppearance(appear: () => void) {
  const hasAppeared = useRef(false);
  useLayoutEffect(() => {
    if (hasAppeared.current) return;
    hasAppeared.current = true;
    appear();
  });
}

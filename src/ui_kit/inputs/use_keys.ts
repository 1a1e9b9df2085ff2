import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Tells a view of the keys that are pressed, wherever the focus is, unless something lies over it. */
export function useKeys(view: RefObject<HTMLElement | null>, onKey: (key: string) => void) {
  const take = useEffectEvent(onKey);
  useEffect(() => {
    const hear = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
      if (!ctrlKey && !metaKey && !view.current?.closest('[inert]')) take(key);
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [view]);
}

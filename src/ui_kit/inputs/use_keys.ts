import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Calls `onKey` for keys pressed anywhere, unless another layer covers the view. */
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

import { useEffect, useRef } from 'react';
import { useLayer } from '../navigation/layer_context';
import { ScreenScope } from './screen_scope';

/** A screen model may have a first load; it begins when the screen opens. */
interface Loading {
  load?(): unknown;
}

/**
 * Makes the model of a screen once for each opening and closes its scope with the screen. A page that
 * another one covers keeps its model, although React undoes its effects.
 */
export function useScreen<Screen extends object>(make: (scope: ScreenScope) => Screen): Screen {
  const layer = useLayer();
  const held = useRef<{ scope: ScreenScope; screen: Screen; effects: number }>(undefined);
  if (!held.current) {
    const scope = new ScreenScope();
    const screen = make(scope);
    held.current = { scope, screen, effects: 0 };
    (screen as Loading).load?.();
  }

  const { current } = held;
  useEffect(() => {
    const { scope } = current;
    const run = ++current.effects;
    const forget = layer?.onGone(scope.close);
    return () => {
      // React undoes and repeats effects in development, and undoes them on covered pages.
      queueMicrotask(() => {
        if (current.effects !== run || layer?.isCovered) return;
        forget?.();
        scope.close();
      });
    };
  }, [current, layer]);

  return current.screen;
}

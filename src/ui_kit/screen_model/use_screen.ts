import { useLayoutEffect, useRef } from 'react';
import { useLayer } from '../navigation/layer_context';
import type { Holder } from '../navigation/stack';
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
  const held = useRef<ReturnType<typeof open<Screen>>>(undefined);
  held.current ??= open(make, layer);
  const { current } = held;

  useLayoutEffect(() => {
    const { scope, screen } = current;
    const run = ++current.runs;
    if (run === 1) (screen as Loading).load?.();
    else scope.comeBack();
    const forget = layer?.onGone(scope.close);
    return () => {
      scope.isInSight = false;
      // React undoes and repeats effects in development, and undoes them on covered pages.
      queueMicrotask(() => {
        if (current.runs !== run || layer?.isCovered) return;
        forget?.();
        scope.close();
      });
    };
  }, [current, layer]);

  return current.screen;
}

function open<Screen>(make: (scope: ScreenScope) => Screen, layer: Holder | undefined) {
  const scope = new ScreenScope(layer);
  return { scope, screen: make(scope), runs: 0 };
}

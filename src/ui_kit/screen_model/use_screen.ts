import { useLayoutEffect, useRef } from 'react';
import { type Holder, useLayer } from '../navigation/layer_context';
import { ScreenScope } from './screen_scope';

/** If a screen model has `load`, it is called when the screen opens. */
interface Loading {
  load?(): unknown;
}

/**
 * Creates a screen's model once per opening, and closes its scope with the screen. A covered page keeps its
 * model, although React undoes its effects.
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
    else scope.resume();
    const forget = layer?.onGone(scope.close);
    return () => {
      scope.isVisible = false;
      // React also undoes effects in development mode and on covered pages, where the screen stays open.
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

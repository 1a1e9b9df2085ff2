import { createContext, useContext, useEffect, useRef } from 'react';
import type { Holder } from './stack';

export const LayerContext = createContext<Holder | undefined>(undefined);

/** The layer that a component stands in; none in tests and on the kit page. */
export const useLayer = () => useContext(LayerContext);

/** For `useBack`, where Back shall do nothing at all. */
export const stay = () => {};

/**
 * While there is a handler, the phone's Back calls it and the layer stays, unless the handler closes it.
 * Pass nothing to let Back close the layer.
 */
export function useBack(handler: (() => void) | undefined) {
  const layer = useLayer();
  const latest = useRef(handler);
  latest.current = handler;
  const handles = handler !== undefined;
  useEffect(() => {
    if (!layer || !handles) return;
    const call = () => latest.current?.();
    layer.backHandler = call;
    return () => {
      if (layer.backHandler === call) layer.backHandler = undefined;
    };
  }, [layer, handles]);
}

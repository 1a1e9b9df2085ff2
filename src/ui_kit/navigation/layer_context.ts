import { createContext, useContext, useEffect, useRef } from 'react';
import type { Layer } from './layer';
import { stay } from './stack';

/** What components can use of the layer that contains them. */
export type Holder = Pick<
  Layer,
  | 'phase'
  | 'isCovered'
  | 'isOnTop'
  | 'isInFront'
  | 'isReopened'
  | 'backHandler'
  | 'onGone'
  | 'replace'
  | 'updateParams'
>;

export const LayerContext = createContext<Holder | undefined>(undefined);

/** The layer that contains the component; undefined in tests and on the kit page. */
export const useLayer = () => useContext(LayerContext);

/**
 * While there is a handler, Back calls it instead of closing the layer. Pass nothing to let Back close the
 * layer.
 */
export function useBack(handler: (() => void) | undefined) {
  const layer = useLayer();
  const latest = useRef(handler);
  latest.current = handler;
  const handles = handler !== undefined;
  const stays = handler === stay;
  useEffect(() => {
    if (!layer || !handles) return;
    const call = stays ? stay : () => latest.current?.();
    layer.backHandler = call;
    return () => {
      if (layer.backHandler === call) layer.backHandler = undefined;
    };
  }, [layer, handles, stays]);
}

import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef } from 'react';
import type { Layer } from './layer';
import { fade } from './layer_motion';
import { stack } from './stack';

/** Quick taps on a button that has opened a dialog still count as taps on the button. */
const QUICK_TAPS_MS = 600;

interface BarrierProps {
  layer: Layer;
  /** The fields in which the user has written. */
  typed: ReadonlySet<Element>;
}

/** Dims everything below a sheet or dialog. A tap on it works like Back, unless it would discard text. */
export const Barrier = observer(({ layer, typed }: BarrierProps) => {
  const { phase, page } = layer;
  const element = useRef<HTMLDivElement>(null);
  const openedAt = useRef(0);

  useLayoutEffect(() => {
    if (phase === 'entering') {
      openedAt.current = performance.now();
      fade(element.current, page.kind, 'in');
    }
    if (phase === 'leaving') fade(element.current, page.kind, 'out');
  }, [phase, page]);

  return (
    <div
      ref={element}
      className={`absolute inset-0 ${page.kind === 'dialog' ? 'bg-black/48' : 'bg-black/52'}`}
      onClick={({ timeStamp }) => {
        const wasMeantForIt = timeStamp - openedAt.current > QUICK_TAPS_MS;
        if (wasMeantForIt && ![...typed].some(holdsText)) stack.back();
      }}
      aria-hidden="true"
    />
  );
});

/** False for a search, which is quickly typed again. */
function holdsText(field: Element) {
  if (
    !field.isConnected ||
    field.matches('[type=checkbox], [type=range], [type=file], [enterkeyhint=search]')
  )
    return false;
  return !!('value' in field ? String(field.value) : (field.textContent ?? '')).trim();
}

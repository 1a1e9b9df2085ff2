import { Activity, type ReactNode, useMemo } from 'react';
import { LayerContext, useLayer } from './layer_context';
import type { Holder } from './stack';

/** To its components a kept part is a layer of its own, which is covered while it is not shown. */
class LayerPart implements Holder {
  shown = true;
  constructor(private readonly layer: Holder) {}

  get phase() {
    return this.layer.phase;
  }

  get isCovered() {
    return !this.shown || this.layer.isCovered;
  }

  get isOnTop() {
    return this.shown && this.layer.isOnTop;
  }

  get isReopened() {
    return this.layer.isReopened;
  }

  get backHandler() {
    return this.layer.backHandler;
  }

  set backHandler(handler) {
    this.layer.backHandler = handler;
  }

  onGone(release: () => void) {
    return this.layer.onGone(release);
  }

  replace: Holder['replace'] = (...opening) => this.layer.replace(...opening);
}

interface KeptPartProps {
  shown: boolean;
  children: ReactNode;
}

/**
 * A part of a page, such as a tab, that keeps its state and its screen models while it is not shown, and
 * costs nothing then: its effects are undone, as those of a covered page.
 */
export function KeptPart({ shown, children }: KeptPartProps) {
  const layer = useLayer();
  const part = useMemo(() => layer && new LayerPart(layer), [layer]);
  if (part) part.shown = shown;
  return (
    <LayerContext value={part}>
      <Activity mode={shown ? 'visible' : 'hidden'}>{children}</Activity>
    </LayerContext>
  );
}

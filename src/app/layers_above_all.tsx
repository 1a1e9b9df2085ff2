import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { stack } from '@/ui_kit/navigation/stack';

const shown = observable.array<ComponentType>([], { deep: false });

/**
 * Adds a layer above all pages and above earlier layers. The modules that need one register it, so that the
 * first page loads without their code.
 */
export const showAboveAll = (Layer: ComponentType) => void shown.push(Layer);

/** Ignores taps while a dialog must be answered. */
export const LayersAboveAll = observer(() => (
  <div className="contents" inert={stack.lock !== undefined}>
    {shown.map((Layer, index) => (
      <Layer key={index} />
    ))}
  </div>
));

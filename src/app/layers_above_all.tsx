import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { stack } from '@/ui_kit/navigation/stack';

const shown = observable.array<ComponentType>([], { deep: false });

/**
 * What lies over all pages from now on, and over what was added before. Its code comes with who needs it, not
 * with the start of the app.
 */
export const showAboveAll = (Layer: ComponentType) => void shown.push(Layer);

/** They take no taps while the user must answer a question. */
export const LayersAboveAll = observer(() => (
  <div className="contents" inert={stack.lock !== undefined}>
    {shown.map((Layer, index) => (
      <Layer key={index} />
    ))}
  </div>
));

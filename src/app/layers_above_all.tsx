import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';

const shown = observable.array<ComponentType>([], { deep: false });

/**
 * What lies over all pages from now on, and over what was added before. Its code comes with who needs it, not
 * with the start of the app.
 */
export const showAboveAll = (Layer: ComponentType) => void shown.push(Layer);

export const LayersAboveAll = observer(() => shown.map((Layer, index) => <Layer key={index} />));

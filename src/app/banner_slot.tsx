import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';

const slot = observable.box<ComponentType>(undefined, { deep: false });

/** What lies over all pages from now on. Its code comes with who needs it, not with the start of the app. */
export const showAboveAll = (Banner: ComponentType) => slot.set(Banner);

export const BannerSlot = observer(() => {
  const Banner = slot.get();
  return Banner && <Banner />;
});

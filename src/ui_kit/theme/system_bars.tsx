import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { appPalette } from './palette';

/** How many open pages are black. A viewer may lie over a short video. */
const blackPages = observable.box(0);
const add = (count: number) => blackPages.set(blackPages.get() + count);

/** Makes the phone's own bars black while the page is shown. */
export function useBlackBars(isBlack = true) {
  useEffect(() => {
    if (!isBlack) return;
    add(1);
    return () => add(-1);
  }, [isBlack]);
}

/** Lets the phone's own bars look like the page between them, also where its theme is not the app's. */
export const SystemBarColor = observer(() => (
  <meta name="theme-color" content={blackPages.get() ? '#000' : appPalette().pageBackground} />
));

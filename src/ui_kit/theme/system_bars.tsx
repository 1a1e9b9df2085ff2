import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { appPalette } from './palette';

/** The number of open black pages. For example, a viewer may cover a short video. */
const blackPages = observable.box(0);
const add = (count: number) => blackPages.set(blackPages.get() + count);

/** Makes the phone's system bars black while the page is shown. */
export function useBlackBars(isBlack = true) {
  useEffect(() => {
    if (!isBlack) return;
    add(1);
    return () => add(-1);
  }, [isBlack]);
}

/** Matches the phone's system bars to the page, even if the app uses another theme than the phone. */
export const SystemBarColor = observer(() => (
  <meta name="theme-color" content={blackPages.get() ? '#000' : appPalette().pageBackground} />
));

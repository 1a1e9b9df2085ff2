import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { appPalette } from '@/ui_kit/theme/palette';

/** Set while a video fills the screen. */
export const systemBars = observable({ isBlack: false });

/** Lets the phone's own bars look like the page between them, also where its theme is not the app's. */
export const SystemBarColor = observer(() => (
  <meta name="theme-color" content={systemBars.isBlack ? '#000' : appPalette().pageBackground} />
));

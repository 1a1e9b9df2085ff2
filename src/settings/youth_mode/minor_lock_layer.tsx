import { observer } from 'mobx-react-lite';
import { lazy, Suspense } from 'react';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { holdBack } from '@/ui_kit/navigation';
import { minorMode } from './minor_mode_controller';

const RETRY_MS = 3000;

/** The network may be gone just now, and that must open nothing. */
async function loadLockScreen(): Promise<typeof import('./minor_lock_screen')> {
  try {
    return await import('./minor_lock_screen');
  } catch {
    await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    return loadLockScreen();
  }
}

const MinorLockScreen = lazy(loadLockScreen);

const Cover = () => (
  <div className="absolute inset-0 flex items-center justify-center bg-page-background">
    <LoadingIndicator />
  </div>
);

/** Lies above every page and dialog while youth mode locks the app; only then is its screen loaded. */
export const MinorLockLayer = observer(() =>
  minorMode.isLocked ? (
    <Suspense fallback={<Cover />}>
      <MinorLockScreen />
    </Suspense>
  ) : null,
);

holdBack(() => minorMode.isLocked);

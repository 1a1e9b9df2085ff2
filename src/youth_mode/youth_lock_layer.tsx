import { observer } from 'mobx-react-lite';
import { lazy, Suspense } from 'react';
import { retryUntilSuccess } from '@/core/values/tasks';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { holdBack } from '@/ui_kit/navigation';
import { youthMode } from './youth_mode';

/** Loading the lock screen must not fail, or the app would be open. */
const YouthLockPage = lazy(() => retryUntilSuccess(() => import('./youth_lock_page')));

const Cover = () => (
  <div className="absolute inset-0 flex items-center justify-center bg-page-background">
    <LoadingIndicator />
  </div>
);

/** Covers all pages and dialogs while youth mode locks the app. Its code is loaded only then. */
export const YouthLockLayer = observer(() =>
  youthMode.isLocked ? (
    <Suspense fallback={<Cover />}>
      <YouthLockPage />
    </Suspense>
  ) : null,
);

holdBack(() => youthMode.isLocked);

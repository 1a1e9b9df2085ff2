import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';

/** Shown while the code of a page loads, or if that fails. */
export const PagePlaceholder = ({ failed, retry }: { failed: boolean; retry: () => void }) => (
  <PageFrame title="" className="flex items-center justify-center">
    {failed ? buildLoadFailureView({ onRetry: retry }) : <LoadingIndicator />}
  </PageFrame>
);

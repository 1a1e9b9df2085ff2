import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageHeader } from '@/ui_kit/basics/page_header';

/** Stands in a page while its code is on the way, and when it did not come. */
export const PagePlaceholder = ({ failed, retry }: { failed: boolean; retry: () => void }) => (
  <div className="flex h-full flex-col">
    <PageHeader title="" />
    <div className="flex min-h-0 grow items-center justify-center">
      {failed ? buildLoadFailureView({ onRetry: retry }) : <LoadingIndicator />}
    </div>
  </div>
);

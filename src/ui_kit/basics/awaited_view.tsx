import { buildLoadFailureView } from './empty_state';
import { LoadingView } from './loading_view';

interface AwaitedViewProps {
  /** The width of the waiting sign. */
  size?: number;
  loadingText?: string;
  /** Why it did not come; none as long as it may. */
  failure: string | undefined;
  failureTitle?: string;
  onRetry: () => void;
}

/** Stands in place of what a page is about until that is there. */
export const AwaitedView = ({ size, loadingText, failure, failureTitle, onRetry }: AwaitedViewProps) =>
  failure === undefined ? (
    <LoadingView size={size} caption={loadingText} />
  ) : (
    <div className="flex size-full grow flex-col items-center justify-center">
      {buildLoadFailureView({ title: failureTitle, message: failure, onRetry })}
    </div>
  );

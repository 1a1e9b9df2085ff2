import { buildLoadFailureView } from './empty_state';
import { LoadingView } from './loading_view';

interface AwaitedViewProps {
  /** The width of the loading animation. */
  size?: number;
  loadingText?: string;
  /** The error; undefined while loading. */
  failure: string | undefined;
  failureTitle?: string;
  onRetry: () => void;
}

/** The loading or error state of a whole page. */
export const AwaitedView = ({ size, loadingText, failure, failureTitle, onRetry }: AwaitedViewProps) =>
  failure === undefined ? (
    <LoadingView size={size} caption={loadingText} />
  ) : (
    <div className="flex size-full grow flex-col items-center justify-center">
      {buildLoadFailureView({ title: failureTitle, message: failure, onRetry })}
    </div>
  );

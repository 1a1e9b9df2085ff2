import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { safeArea } from '@/ui_kit/theme/screen_measures';
import { openWebLink } from './links';
import { RichContentSkeleton, RichContentView } from './rich_content';

interface RichDocumentProps {
  title: string;
  /** Undefined until loaded. */
  bodyHtml: string | undefined;
  headerHtml?: string;
  isLoading: boolean;
  /** The title of the error view. */
  failureTitle: string;
  onRetry: () => void;
}

/** A page that shows a single document. */
export function RichDocument({
  title,
  bodyHtml,
  headerHtml,
  isLoading,
  failureTitle,
  onRetry,
}: RichDocumentProps) {
  if (bodyHtml) {
    return (
      <RichContentView
        title={title}
        headerHtml={headerHtml}
        bodyHtml={bodyHtml}
        bottomInset={safeArea('bottom')}
        onOpenLink={openWebLink}
      />
    );
  }
  if (isLoading) return <RichContentSkeleton />;
  return buildLoadFailureView({ title: failureTitle, onRetry });
}

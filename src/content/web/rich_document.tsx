import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { safeArea } from '@/ui_kit/theme/screen_measures';
import { openWebLink } from './links';
import { RichContentSkeleton, RichContentView } from './rich_content';

interface RichDocumentProps {
  title: string;
  /** None before it has arrived. */
  bodyHtml: string | undefined;
  headerHtml?: string;
  isLoading: boolean;
  /** Says that it did not come. */
  failureTitle: string;
  onRetry: () => void;
}

/** A page that is all one document of the platform's editors. */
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

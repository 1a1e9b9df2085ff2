import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { RichDocument } from '../web/rich_document';
import { LegalDocumentScreen } from './legal_document_screen';

/** Also available before the user has agreed or signed in. */
export const LegalDocumentPage: PageView<{ documentKey: string; title: string }> = observer(
  ({ documentKey, title }) => {
    const screen = useScreen((scope) => new LegalDocumentScreen(scope, documentKey, title));
    return (
      <PageFrame title={screen.title}>
        <RichDocument
          title={screen.title}
          bodyHtml={screen.content?.contentHtml}
          isLoading={screen.isLoading}
          failureTitle="暂时无法加载协议内容"
          onRetry={screen.load}
        />
      </PageFrame>
    );
  },
);

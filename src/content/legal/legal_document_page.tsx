import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { openWebLink } from '../web/links';
import { bottomSafeArea, RichContentSkeleton, RichContentView } from '../web/rich_content';
import { LegalDocumentScreen } from './legal_document_screen';

/** Opens before anybody has agreed or signed in, too. */
export const LegalDocumentPage: PageView<{ documentKey: string; title: string }> = observer(
  ({ documentKey, title }) => {
    const screen = useScreen((scope) => new LegalDocumentScreen(scope, documentKey, title));
    return (
      <PageFrame title={screen.title}>
        <LegalDocument screen={screen} />
      </PageFrame>
    );
  },
);

const LegalDocument = observer(({ screen }: { screen: LegalDocumentScreen }) => {
  const { content, title, isLoading } = screen;
  if (content) {
    return (
      <RichContentView
        title={title}
        bodyHtml={content.contentHtml}
        bottomInset={bottomSafeArea()}
        onOpenLink={openWebLink}
      />
    );
  }
  if (isLoading) return <RichContentSkeleton />;
  return (
    <p className="flex h-full items-center justify-center px-40 text-center text-13 text-secondary">
      暂时无法加载协议内容
    </p>
  );
});

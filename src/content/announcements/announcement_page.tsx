import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { RichDocument } from '../web/rich_document';
import { AnnouncementScreen } from './announcement_screen';
import { documentHeadHtml } from './document_head';

export const AnnouncementPage: PageView<{ id: string; title?: string }> = observer(({ id, title = '' }) => {
  const screen = useScreen((scope) => new AnnouncementScreen(scope, id, title));
  const { detail } = screen;
  return (
    <PageFrame title={screen.title} actionLabel="复制" onAction={screen.copy}>
      <RichDocument
        title={screen.title}
        headerHtml={documentHeadHtml(screen.title, formatDateTime(detail?.publishTime))}
        bodyHtml={detail?.contentHtml}
        isLoading={screen.isLoading}
        failureTitle="暂时无法加载公告"
        onRetry={screen.load}
      />
    </PageFrame>
  );
});

import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { followNews } from '@/chat_service/notice_service';
import { formatDateTime } from '@/core/values/times';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { PageView } from '@/ui_kit/navigation';
import { ShownRecord, useScreen } from '@/ui_kit/screen_model';
import { openGallery } from '@/ui_kit/viewers';
import { pictureItem } from '@/ui_kit/viewers/picture_item';
import { FactList } from './fact_list';
import { loadMyReport } from './reports_api';
import { reportChanges, reportResultText, reportStatusWords, type UserReport } from './user_report';

/** One report. A notice opens it with only its id. */
export const ReportPage: PageView<{ reportId: string }> = observer(({ reportId }) => {
  const { row, failure, load } = useScreen((scope) => {
    const tell = (report: UserReport) => reportChanges.notify(report.id, report);
    const shown = new ShownRecord(scope, () => loadMyReport(reportId), undefined, tell);
    followNews(scope, shown.load);
    return shown;
  });
  return (
    <PageFrame title="举报详情" subtitle="平台处理结果" className="scroll-y px-16 pt-8">
      {row ? (
        <ReportDetail report={row} />
      ) : (
        <AwaitedView loadingText="正在加载举报详情" failure={failure} onRetry={load} />
      )}
    </PageFrame>
  );
});

const ReportDetail = ({ report }: { report: UserReport }) => {
  const { title, titleTone } = reportStatusWords(report);
  const { publicReply, status, evidenceUrls } = report;
  return (
    <div className="flex flex-col gap-12 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
      <section
        className="flex flex-col gap-8 rounded-[18px] bg-(--tone)/10 p-16 text-14"
        style={{ '--tone': titleTone } as CSSProperties}
      >
        <h2 className="text-19 font-black text-tone">{title}</h2>
        {status === 'APPROVED' && <p className="font-bold">{reportResultText(report)}</p>}
        {publicReply && <p className="leading-[1.55] whitespace-pre-line wrap-anywhere">{publicReply}</p>}
      </section>
      <section className="rounded-[18px] border bg-surface px-16 py-8">
        <FactList
          facts={[
            ['被举报用户', `${report.targetNickname} · ${report.targetUsername}`],
            ['举报原因', report.reasonName],
            ['补充说明', report.content],
            ['提交时间', formatDateTime(report.createTime, '--')],
            ['处理时间', formatDateTime(report.handleTime)],
          ]}
        />
      </section>
      {evidenceUrls.length > 0 && <Evidence urls={evidenceUrls} />}
    </div>
  );
};

const Evidence = ({ urls }: { urls: readonly string[] }) => {
  const items = urls.map((url) => pictureItem('举报证据', { url, namespace: 'report_evidence' }));
  return (
    <section>
      <h2 className="mb-8 text-14 font-extrabold">证据截图</h2>
      <div className="flex flex-wrap gap-8">
        {urls.map((url, place) => (
          <Tappable
            key={url}
            label={`证据截图 ${place + 1}`}
            onTap={() => openGallery(items, place)}
            className="size-92 overflow-hidden rounded-12 bg-surface"
          >
            <NetworkImageView url={url} namespace="report_evidence" className="size-full" />
          </Tappable>
        ))}
      </div>
    </section>
  );
};

import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { ShownRecord, useScreen } from '@/ui_kit/screen_model';
import NoticeIcon from '~icons/ic/round-gavel';
import { FactList } from '../fact_list';
import { loadViolationNotice, type ViolationNotice } from './violation_notice';
import {
  formatBanDuration,
  restrictedFeaturesText,
  violationLabels,
  violationReasonText,
} from './violation_texts';

interface ViolationNoticeParams {
  noticeId: string;
  /** The entry of the board, shown until the notice has loaded. */
  notice?: ViolationNotice;
}

export const ViolationNoticePage: PageView<ViolationNoticeParams> = observer(({ noticeId, notice }) => {
  const { row, failure, load } = useScreen(
    (scope) => new ShownRecord(scope, () => loadViolationNotice(noticeId), notice),
  );
  return (
    <PageFrame title="小黑屋" subtitle="平台违规治理公示" className="scroll-y px-16 pb-safe">
      {row ? (
        <ViolationNoticeDetail notice={row} />
      ) : (
        <AwaitedView loadingText="正在加载封禁记录" failure={failure} onRetry={load} />
      )}
    </PageFrame>
  );
});

const ViolationNoticeDetail = ({ notice }: { notice: ViolationNotice }) => {
  const labels = violationLabels[notice.scope];
  return (
    <div className="flex flex-col items-center gap-18 py-18">
      <span className="flex size-72 items-center justify-center rounded-full bg-accent-tint text-accent">
        <NoticeIcon className="size-34" />
      </span>
      <div className="w-full rounded-16 border bg-surface px-16 py-8">
        <FactList
          facts={[
            ['范围', labels.scope],
            ['账号', notice.maskedUsername],
            ['名称', notice.maskedNickname || '--'],
            ['受限功能', restrictedFeaturesText(notice)],
            [labels.reason, violationReasonText(notice)],
            [labels.time, formatDateTime(notice.banStartTime, '--')],
            [labels.term, formatBanDuration(notice.banDurationCode)],
          ]}
        />
      </div>
    </div>
  );
};

import { observer } from 'mobx-react-lite';
import { formatDateTime } from '@/core/values/times';
import { OrderInfoList, OrderInfoRow } from '@/orders/components/order_info_row';
import { directionText, hrDurationText } from '@/staff/components/work_texts';
import { WorkbenchCard } from '@/staff/components/workbench_card';
import { PrimaryActionButton, TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ChatIcon from '~icons/ic/round-forum';
import type { HrApplication } from '../hr_records';
import { HrApplicationDetailScreen } from './application_detail_screen';
import { HrIntentRow, HrLogRow, HrStatusChip } from './application_parts';

interface HrApplicationParams {
  applicationId: string;
  /** The record from the list, shown until the page has loaded. */
  application?: HrApplication;
}

export const HrApplicationDetailPage: PageView<HrApplicationParams> = observer(
  ({ applicationId, application: known }) => {
    const screen = useScreen((scope) => new HrApplicationDetailScreen(scope, applicationId, known));
    const { application, failure } = screen;
    return (
      <PageFrame
        title="申请详情"
        className="scroll-y"
        foot={
          application?.status === 'ASSIGNED' && (
            <FootBar>
              <PrimaryActionButton label="开始沟通" busy={screen.isStarting} onPressed={screen.start} />
            </FootBar>
          )
        }
      >
        {application ? (
          <div className="flex flex-col gap-12 px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]">
            <Applicant screen={screen} application={application} />
            <Wishes application={application} />
            <Timeline screen={screen} />
          </div>
        ) : (
          <AwaitedView
            loadingText="加载申请详情"
            failure={failure}
            failureTitle="申请详情加载失败"
            onRetry={screen.load}
          />
        )}
      </PageFrame>
    );
  },
);

interface PartProps {
  screen: HrApplicationDetailScreen;
  application: HrApplication;
}

const Applicant = observer(({ screen, application }: PartProps) => {
  const { applicantNickname, applicantPublicUserId, applicantAvatar, status } = application;
  const {
    applicationNo,
    submittedTime,
    submitToCommunicationSeconds: wait,
    depositPayDeadline,
  } = application;
  return (
    <WorkbenchCard>
      <div className="flex items-center gap-12">
        <InitialAvatar
          id={applicantPublicUserId}
          name={applicantNickname}
          url={applicantAvatar}
          size={48}
          emptyLetter="申"
        />
        <div className="min-w-0 grow">
          <h2 className="text-[1.125rem] font-black wrap-anywhere">{applicantNickname}</h2>
          <p className="text-11 text-secondary tabular-nums">{applicantPublicUserId}</p>
        </div>
        <HrStatusChip status={status} />
      </div>
      <div className="mt-14">
        <OrderInfoList>
          <OrderInfoRow label="申请编号" value={applicationNo} />
          <OrderInfoRow label="提交时间" value={formatDateTime(submittedTime, '—')} />
          <OrderInfoRow label="沟通耗时" value={wait === undefined ? '尚未开始沟通' : hrDurationText(wait)} />
          {depositPayDeadline && <OrderInfoRow label="缴费截止" value={formatDateTime(depositPayDeadline)} />}
        </OrderInfoList>
      </div>
      {depositPayDeadline && (
        <p className="mt-8 text-12 text-secondary">
          请提醒申请人在截止时间前缴足保证金，逾期系统会自动关闭本次签约，申请人需要重新申请。
        </p>
      )}
      {screen.canContact && (
        <div className="mt-14">
          <PrimaryActionButton
            icon={ChatIcon}
            label="联系申请人"
            busy={screen.isOpeningChat}
            onPressed={screen.contact}
          />
        </div>
      )}
    </WorkbenchCard>
  );
});

function Wishes({ application }: { application: HrApplication }) {
  const { status, intents, intentGameId, intentGameName, intentServiceType } = application;
  const games = intents.length ? new Set(intents.map(({ gameId }) => gameId)).size : Number(!!intentGameId);
  const services = intents.length || Number(!!intentServiceType);
  return (
    <WorkbenchCard>
      <div className="flex items-center justify-between gap-12">
        <h2 className="text-15 font-extrabold">申请游戏与服务</h2>
        <p className="shrink-0 text-end text-10 text-secondary tabular-nums">
          {games} 个游戏
          <br />
          {services} 个服务
        </p>
      </div>
      {intents.length ? (
        <ul className="mt-12 flex flex-col gap-9">
          {intents.map((intent) => (
            <HrIntentRow key={intent.id} intent={intent} isCancelled={status === 'CANCELLED'} />
          ))}
        </ul>
      ) : (
        <p className="mt-12 text-13 text-secondary">
          {directionText({ gameName: intentGameName, serviceType: intentServiceType })}
        </p>
      )}
    </WorkbenchCard>
  );
}

const Timeline = observer(({ screen }: { screen: HrApplicationDetailScreen }) => {
  const { logs, logsFailure, contractLabel } = screen;
  return (
    <WorkbenchCard>
      <div className="flex items-center justify-between gap-12">
        <h2 className="text-15 font-extrabold">处理时间线</h2>
        {contractLabel && <TextLinkButton label={contractLabel} onTap={screen.openContract} />}
      </div>
      {!logs && logsFailure && (
        <div className="mt-12">
          <RetryPill message={logsFailure} onRetry={screen.loadLogs} />
        </div>
      )}
      {logs?.length ? (
        <ol className="mt-12 flex flex-col gap-12">
          {logs.map((log) => (
            <HrLogRow key={log.id} log={log} />
          ))}
        </ol>
      ) : (
        !logsFailure && (
          <p className="mt-12 text-12 text-secondary">{logs ? '暂无处理记录' : '加载处理记录'}</p>
        )
      )}
    </WorkbenchCard>
  );
});

import { observer } from 'mobx-react-lite';
import { attachmentAt } from '@/provider/contracts/copies/attachment';
import { AttachmentGrid } from '@/provider/contracts/copies/attachment_grid';
import { MAX_COPIES } from '@/provider/contracts/copies/contract_copies';
import { CopiesEditor } from '@/provider/contracts/copies/copies_editor';
import { directionText } from '@/staff/components/work_texts';
import { WorkbenchCard } from '@/staff/components/workbench_card';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CalendarIcon from '~icons/ic/round-calendar-month';
import type { HrDirection } from '../hr_records';
import type { ContractEnd } from './contract_days';
import { type HrContractParams, HrContractScreen } from './hr_contract_screen';

export const HrContractPage: PageView<HrContractParams> = observer((opened) => {
  const screen = useScreen((scope) => new HrContractScreen(scope, opened));
  const { isLoaded, isEditable, isSaving, contract } = screen;
  const saveLabel = contract?.status === 'REJECTED' ? '重新保存合同副本' : '保存合同';
  return (
    <PageFrame
      title={screen.title}
      className="scroll-y"
      foot={
        isLoaded &&
        isEditable && (
          <FootBar>
            <PrimaryActionButton label={saveLabel} busy={isSaving} onPressed={screen.save} />
          </FootBar>
        )
      }
    >
      <Body screen={screen} />
    </PageFrame>
  );
});

const Body = observer(({ screen }: { screen: HrContractScreen }) => {
  const { contract, isLoaded, failure, directions } = screen;
  if (!isLoaded) {
    return (
      <AwaitedView
        loadingText="加载合同"
        failure={failure}
        failureTitle="合同加载失败"
        onRetry={screen.load}
      />
    );
  }
  return (
    <div className="flex flex-col gap-12 px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]">
      <CoveredDirections directions={directions} />
      {screen.isApplicationOver && (
        <WorkbenchCard className="p-16 text-12 font-bold text-danger">
          申请已结束，不能再新建合同
        </WorkbenchCard>
      )}
      {contract?.status === 'REJECTED' && (
        <WorkbenchCard className="p-16 text-danger">
          <h2 className="text-12 font-bold">审核不通过</h2>
          <p className="mt-4 text-11 wrap-anywhere">
            核验说明：{contract.rejectReason || '请修改后重新提交'}
          </p>
        </WorkbenchCard>
      )}
      <WorkbenchCard className="flex flex-col gap-10 p-16">
        <DayField screen={screen} end="start" label="开始日期" />
        <DayField screen={screen} end="end" label="结束日期" />
      </WorkbenchCard>
      <OwnCopies screen={screen} />
      <WorkbenchCard>
        <h2 className="text-14 font-extrabold">申请人合同副本</h2>
        <div className="mt-10">
          {contract?.applicantCopyUrls.length ? (
            <AttachmentGrid attachments={contract.applicantCopyUrls.map(attachmentAt)} />
          ) : (
            <p className="text-12 text-secondary">申请人暂未上传</p>
          )}
        </div>
      </WorkbenchCard>
    </div>
  );
});

const CoveredDirections = ({ directions }: { directions: readonly HrDirection[] }) => (
  <WorkbenchCard>
    <h2 className="text-15 font-extrabold">本批合同覆盖方向</h2>
    {directions.length ? (
      <ul className="mt-10 flex flex-wrap gap-7">
        {directions.map((direction, index) => (
          <li
            key={index}
            className="max-w-full rounded-[9px] bg-accent-tint px-9 py-6 text-10 font-semibold text-secondary wrap-anywhere"
          >
            {directionText(direction)}
          </li>
        ))}
      </ul>
    ) : (
      <p className="mt-10 text-11 text-secondary">暂无申请的游戏与服务类型</p>
    )}
  </WorkbenchCard>
);

interface DayFieldProps {
  screen: HrContractScreen;
  end: ContractEnd;
  label: string;
}

const DayField = observer(({ screen, end, label }: DayFieldProps) => {
  const day = screen.days[end];
  const saved = screen.savedDays[end];
  return (
    <Tappable
      disabled={!screen.isEditable || screen.isSaving}
      onTap={() => screen.pickDay(end)}
      press="tint"
      className="flex min-h-56 w-full items-center gap-12 rounded-[13px] border bg-page-background px-13 py-10 text-start"
    >
      <span className="min-w-0 grow">
        <span className="flex flex-wrap gap-x-8 text-10 text-secondary">
          {label}
          {saved && saved !== day && <span>原为 {saved}</span>}
        </span>
        <span className="mt-2 block text-13 font-semibold tabular-nums">{day || '—'}</span>
      </span>
      {screen.isEditable && <CalendarIcon className="size-20 shrink-0 text-accent" />}
    </Tappable>
  );
});

const OwnCopies = observer(({ screen }: { screen: HrContractScreen }) => {
  const { copies, isEditable } = screen;
  return (
    <WorkbenchCard>
      <div className="flex items-baseline gap-10">
        <h2 className="text-14 font-extrabold">人事合同副本</h2>
        <span className="grow text-12 text-secondary tabular-nums">
          {copies.items.length}/{MAX_COPIES}
        </span>
        {!isEditable && <span className="text-11 text-secondary">已锁定</span>}
      </div>
      <div className="mt-10">
        <CopiesEditor copies={copies} />
      </div>
    </WorkbenchCard>
  );
});

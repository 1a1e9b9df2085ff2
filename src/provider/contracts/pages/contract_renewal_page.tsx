import { observer } from 'mobx-react-lite';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ContractIcon from '~icons/ic/round-description';
import type { SigningContract } from '../contract_records';
import { MAX_COPIES } from '../copies/contract_copies';
import { CopiesEditor } from '../copies/copies_editor';
import { ContractScopes, ContractStatusPill, SentCopies, section, sectionTitle } from './contract_parts';
import { ContractRenewalScreen } from './contract_renewal_screen';

const progress: Record<string, string> = {
  REQUESTED: '续约已发起，等待双方上传本次合同副本',
  DRAFT: '续约合同准备中',
  REJECTED: '续约审核已驳回，请按说明重新提交',
  PENDING_REVIEW: '双方副本已齐全，正在等待后台审核',
  DEPOSIT_PENDING: '续约审核已通过，保证金补足后生效',
  APPROVED: '续约审核已通过，合同将在开始日期生效',
  ACTIVE: '续约合同已生效',
};

/** Closes with true if the renewal was withdrawn. */
export const ContractRenewalPage: PageView<object, boolean> = observer(({ close }) => {
  const screen = useScreen((scope) => new ContractRenewalScreen(scope, close));
  return (
    <PageFrame title="续约合同" className="scroll-y">
      <Body screen={screen} />
    </PageFrame>
  );
});

const Body = observer(({ screen }: { screen: ContractRenewalScreen }) => {
  const { renewal, isLoaded, failure } = screen;
  if (renewal) return <Renewal screen={screen} renewal={renewal} />;
  return isLoaded && !failure ? (
    <EmptyStateView icon={ContractIcon} title="暂无待处理续约合同" />
  ) : (
    <AwaitedView size={56} failure={failure} failureTitle="续约合同加载失败" onRetry={screen.load} />
  );
});

const Renewal = observer(
  ({ screen, renewal }: { screen: ContractRenewalScreen; renewal: SigningContract }) => {
    const { copies, isEditable } = screen;
    const { contractNo, status, rejectReason, scopes, staffCopyUrls } = renewal;
    return (
      <div className="flex flex-col gap-12 px-16 pt-10 pb-32">
        <section className={section}>
          <div className="flex items-center justify-between gap-12">
            <h2 className="min-w-0 text-16 font-black tabular-nums wrap-anywhere">{contractNo}</h2>
            <ContractStatusPill status={status} />
          </div>
          <p className="mt-6 text-13 text-secondary">{progress[status] ?? '续约合同处理中'}</p>
          {rejectReason && <p className="mt-8 text-12 text-danger wrap-anywhere">驳回原因：{rejectReason}</p>}
        </section>
        {scopes.length > 0 && <ContractScopes scopes={scopes} isOwn />}
        <SentCopies title="人事合同副本" urls={staffCopyUrls} none="人事暂未上传" />
        <section className={section}>
          <h2 className={`mb-12 ${sectionTitle}`}>
            申请人合同副本
            <span className="ms-8 text-12 font-semibold text-secondary tabular-nums">
              {copies.items.length}/{MAX_COPIES}
            </span>
          </h2>
          <CopiesEditor copies={copies} />
        </section>
        {isEditable && (
          <div className="mt-10 flex flex-col gap-14">
            <PrimaryActionButton
              label="提交申请人副本"
              busy={copies.isSubmitting}
              onPressed={screen.submit}
            />
            <Tappable
              data-testid="provider-renewal-withdraw"
              label="撤回续约申请"
              disabled={screen.isWithdrawing}
              onTap={screen.withdraw}
              press="shrink"
              className="flex min-h-44 w-full items-center justify-center rounded-[15px] border text-13 font-bold text-danger"
            >
              {screen.isWithdrawing ? <LoadingIndicator /> : '撤回续约申请'}
            </Tappable>
          </div>
        )}
      </div>
    );
  },
);

import { observer } from 'mobx-react-lite';
import { formatDateTime, serverDay } from '@/core/values/times';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import { contractKindText, type ProviderContract } from '../contract_records';
import { ContractDepositPanel, DepositAmounts } from '../deposit/deposit_panel';
import { ContractDetailScreen } from './contract_detail_screen';
import { ContractScopes, ContractStatusPill, SentCopies, section } from './contract_parts';

interface ContractDetailParams {
  contract: ProviderContract;
  /** Opened by the provider, who can pay the deposit and renew. */
  ownView?: boolean;
  /** The label of an action for staff. */
  actionLabel?: string;
  onAction?: (scope: ScreenScope) => void;
}

export const ContractDetailPage: PageView<ContractDetailParams> = observer(
  ({ contract: opened, ownView = false, actionLabel, onAction, close }) => {
    const screen = useScreen((scope) => new ContractDetailScreen(scope, opened, ownView, close));
    const { contract } = screen;
    const label = onAction ? actionLabel : ownView ? screen.renewalLabel : undefined;
    const { staffCopyUrls, applicantCopyUrls, rejectReason, terminateReason } = contract;
    return (
      <PageFrame title="合同详情" subtitle={contract.contractNo} className="scroll-y">
        <div className="flex flex-col gap-12 px-16 pt-10 pb-[calc(env(safe-area-inset-bottom,0px)+30px)]">
          <Summary contract={contract} />
          {ownView ? (
            <ContractDepositPanel contractNo={contract.contractNo} />
          ) : (
            contract.depositStatus && (
              <section className={section}>
                <DepositAmounts
                  required={contract.depositRequired}
                  paid={contract.depositPaid}
                  forfeited={contract.depositForfeited}
                  refundable={contract.depositRefundable}
                />
              </section>
            )
          )}
          <ContractScopes scopes={contract.scopes} isOwn={ownView} />
          {(rejectReason || terminateReason) && (
            <p className="rounded-16 bg-danger/10 px-14 py-12 text-12 font-bold text-danger wrap-anywhere">
              {rejectReason ? `驳回原因：${rejectReason}` : `终止原因：${terminateReason}`}
            </p>
          )}
          <SentCopies
            title={`人事合同副本（${staffCopyUrls.length}）`}
            urls={staffCopyUrls}
            none="暂无附件"
          />
          <SentCopies
            title={`申请人合同副本（${applicantCopyUrls.length}）`}
            urls={applicantCopyUrls}
            none="暂无附件"
          />
          {label && (
            <div className="mt-4">
              <PrimaryActionButton
                label={label}
                busy={screen.isRenewing}
                onPressed={onAction ? () => onAction(screen.scope) : screen.renew}
              />
            </div>
          )}
        </div>
      </PageFrame>
    );
  },
);

function Summary({ contract }: { contract: ProviderContract }) {
  const { contractNo, status, startTime, endTime, previousContractNo, submittedTime, reviewedTime } =
    contract;
  const facts: [label: string, value: string | undefined][] = [
    ['合同编号', contractNo],
    ['有效期', `${serverDay(startTime, '—')} 至 ${serverDay(endTime, '—')}`],
    ['上一份合同', previousContractNo],
    ['提交时间', formatDateTime(submittedTime)],
    ['审核时间', formatDateTime(reviewedTime)],
  ];
  return (
    <section className={section}>
      <div className="flex items-center justify-between gap-12">
        <h2 className="text-19 font-black">{contractKindText(contract)}</h2>
        <ContractStatusPill status={status} />
      </div>
      <dl className="mt-12 flex flex-col gap-8 text-12">
        {facts.map(
          ([label, value]) =>
            value && (
              <div key={label} className="flex gap-8">
                <dt className="w-[4.375rem] shrink-0 text-secondary">{label}</dt>
                <dd className="min-w-0 font-semibold tabular-nums wrap-anywhere">{value}</dd>
              </div>
            ),
        )}
      </dl>
    </section>
  );
}

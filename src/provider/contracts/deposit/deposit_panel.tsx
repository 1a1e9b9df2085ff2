import { observer } from 'mobx-react-lite';
import { formatMoney, type Money } from '@/core/money';
import { serviceTypeShortLabel } from '@/games/service_types';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { useScreen } from '@/ui_kit/screen_model';
import { centreCard } from '../../centre/centre_card';
import {
  type ContractDeposit,
  type DepositEntry,
  type DepositScope,
  depositEntryText,
  refundStatusText,
} from '../deposit_records';
import { ContractDepositScreen } from './deposit_screen';
import { PayDeadline } from './pay_deadline';

/** The deposit of a contract, with its actions. */
export const ContractDepositPanel = observer(({ contractNo }: { contractNo: string }) => {
  const screen = useScreen((scope) => new ContractDepositScreen(scope, contractNo));
  const { deposit, hasFailed } = screen;
  return (
    <section aria-label="合同保证金" className={`flex min-h-120 flex-col p-16 ${centreCard}`}>
      {deposit ? (
        <Deposit deposit={deposit} screen={screen} />
      ) : (
        <div className="flex grow items-center justify-center">
          {hasFailed ? (
            <RetryPill message="保证金信息加载失败" onRetry={screen.load} />
          ) : (
            <LoadingIndicator />
          )}
        </div>
      )}
    </section>
  );
});

interface AmountsProps {
  required: Money;
  paid: Money;
  forfeited: Money;
  refundable: Money;
}

/** The four amounts of a deposit, also used on staff pages. */
export const DepositAmounts = ({ required, paid, forfeited, refundable }: AmountsProps) => (
  <>
    <h2 className="text-15 font-extrabold">合同保证金</h2>
    <dl className="mt-12 grid grid-cols-2 gap-8">
      <Amount label="应缴金额" amount={required} />
      <Amount label="已缴金额" amount={paid} />
      <Amount label="累计罚没" amount={forfeited} />
      <Amount label="当前可退" amount={refundable} />
    </dl>
  </>
);

const Amount = ({ label, amount }: { label: string; amount: Money }) => (
  <div className="rounded-12 bg-page-background px-12 py-10">
    <dt className="text-11 text-secondary">{label}</dt>
    <dd className="mt-2 text-16 font-black tabular-nums">{formatMoney(amount)}</dd>
  </div>
);

const Deposit = observer(
  ({ deposit, screen }: { deposit: ContractDeposit; screen: ContractDepositScreen }) => {
    const { scopes, ledger, refundStatus } = deposit;
    return (
      <>
        <DepositAmounts {...deposit} />
        {scopes.length > 0 && (
          <ul className="mt-12 flex flex-col gap-6 text-12 text-secondary">
            {scopes.map((scope, index) => (
              <ScopeLine key={index} scope={scope} />
            ))}
          </ul>
        )}
        {scopes.some(({ held }) => held < 0) && (
          <p className="mt-8 text-12 text-danger">保证金有欠款：补缴时需先补齐欠款，结清前不能申请退还。</p>
        )}
        {ledger.length > 0 && (
          <>
            <h3 className="mt-16 border-t pt-14 text-13 font-extrabold">保证金明细</h3>
            <ul className="mt-8 flex flex-col gap-10">
              {ledger.map((entry, index) => (
                <EntryRow key={index} entry={entry} />
              ))}
            </ul>
          </>
        )}
        {refundStatus && (
          <p className="mt-12 text-12 text-secondary">退款状态：{refundStatusText(refundStatus)}</p>
        )}
        <DepositAction deposit={deposit} screen={screen} />
      </>
    );
  },
);

const ScopeLine = ({ scope: { gameName, serviceType, required, gap, held } }: { scope: DepositScope }) => (
  <li className={held < 0 ? 'text-danger' : ''}>
    {gameName} · {serviceTypeShortLabel(serviceType, '陪')}　应缴 {formatMoney(required)}
    {gap > 0 && `　待补 ${formatMoney(gap)}`}
    {held < 0 && `　欠款 ${formatMoney(-held)}`}
  </li>
);

function EntryRow({ entry }: { entry: DepositEntry }) {
  const { gameName, serviceType, entryType, change, reason } = entry;
  const isLoss = entryType === 'PENALTY' || entryType === 'ADMIN_DEDUCT';
  return (
    <li className="flex gap-12 text-12">
      <span className="min-w-0 grow">
        <span className="block text-secondary">
          {[gameName || '未知游戏', serviceTypeShortLabel(serviceType), depositEntryText(entryType)].join(
            ' · ',
          )}
        </span>
        {isLoss && reason && <span className="mt-2 block text-11 text-tertiary wrap-anywhere">{reason}</span>}
      </span>
      <span className={`shrink-0 font-extrabold tabular-nums ${change < 0 ? 'text-danger' : 'text-success'}`}>
        {change < 0 ? '-' : '+'}
        {formatMoney(Math.abs(change))}
      </span>
    </li>
  );
}

const DepositAction = observer(
  ({ deposit, screen }: { deposit: ContractDeposit; screen: ContractDepositScreen }) => {
    const { canPay, payDeadline, canApplyRefund, refundBlockReason } = deposit;
    if (!canPay && !canApplyRefund) {
      return refundBlockReason && <p className="mt-12 text-11 text-secondary">{refundBlockReason}</p>;
    }
    return (
      <>
        {canPay && payDeadline && <PayDeadline deadline={payDeadline} />}
        <div className="mt-16">
          <PrimaryActionButton
            label={canPay ? '缴纳/补缴保证金' : '申请退还保证金'}
            primary={canPay}
            busy={screen.isBusy}
            onPressed={canPay ? screen.pay : screen.requestRefund}
          />
        </div>
      </>
    );
  },
);

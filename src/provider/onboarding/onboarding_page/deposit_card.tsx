import { observer } from 'mobx-react-lite';
import { formatMoney } from '@/core/money';
import { serviceTypeShortLabel } from '@/games/service_types';
import { PayDeadline } from '@/provider/contracts/deposit/pay_deadline';
import type { ContractDeposit } from '@/provider/contracts/deposit_records';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { section } from './cards';
import type { OnboardingScreen } from './onboarding_screen';

/** The deposit, the last step of an application. */
export const OnboardingDepositCard = observer(({ screen }: { screen: OnboardingScreen }) => {
  const { deposit, entitlement, scope, load, payDeposit } = screen;
  const needsMembership = entitlement?.memberRequired === true && !entitlement.vipActive;
  return (
    <section aria-label="合同保证金" className={section}>
      <h2 className="text-15 font-black">合同保证金</h2>
      {deposit ? (
        <Deposit
          deposit={deposit}
          needsMembership={needsMembership}
          busy={scope.isBusy('pay')}
          onPay={payDeposit}
        />
      ) : (
        <div className="mt-8 flex min-h-40 items-center">
          {scope.isBusy('overview') ? (
            <p className="text-12 text-secondary">保证金信息加载中</p>
          ) : (
            <RetryPill message="保证金信息加载失败" onRetry={load} />
          )}
        </div>
      )}
    </section>
  );
});

interface DepositProps {
  deposit: ContractDeposit;
  /** A membership is needed too before the provider can take orders. */
  needsMembership: boolean;
  busy: boolean;
  onPay: () => void;
}

const Deposit = ({ deposit, needsMembership, busy, onPay }: DepositProps) => {
  const { required, paid, scopes, canPay, payDeadline } = deposit;
  return (
    <>
      <p className="mt-8 text-13 text-secondary tabular-nums">
        应缴 <b className="text-primary">{formatMoney(required)}</b>　已缴 {formatMoney(paid)}
      </p>
      <ul className="text-12 text-secondary tabular-nums">
        {scopes.map((scope, index) => (
          <li key={index} className="mt-6">
            {scope.gameName} · {serviceTypeShortLabel(scope.serviceType, '陪')}　{formatMoney(scope.required)}
          </li>
        ))}
      </ul>
      {canPay && (
        <>
          {payDeadline && <PayDeadline deadline={payDeadline} />}
          <p className="mt-10 mb-12 text-12 text-secondary">
            保证金使用微信或支付宝缴纳，按人民币计入保证金账户
            {needsMembership && '；开通服务后，还需开通大神权益才能接单'}
          </p>
          <GradientPrimaryButton flat label="缴纳保证金并开通服务" busy={busy} onPressed={onPay} />
        </>
      )}
    </>
  );
};

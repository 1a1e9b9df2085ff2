import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import WalletIcon from '~icons/ic/round-account-balance-wallet';
import RealNameIcon from '~icons/ic/round-badge';
import CheckIcon from '~icons/ic/round-check';
import PasswordIcon from '~icons/ic/round-key';
import LogIcon from '~icons/ic/round-receipt-long';
import ShieldIcon from '~icons/ic/round-verified-user';
import { WalletCard } from '../components/wallet_card';
import type { WalletStatus } from '../wallet_status';
import { type OpeningStep, openingSteps } from './opening_steps';
import type { WalletHomeScreen } from './wallet_home_screen';

const icons: Record<OpeningStep['name'], Icon> = {
  open: WalletIcon,
  fundPassword: PasswordIcon,
  realName: RealNameIcon,
};

/** The advantages of the wallet. */
const assurances: [Icon, string][] = [
  [PasswordIcon, '提现需资金密码'],
  [ShieldIcon, '身份信息受保护'],
  [LogIcon, '每笔资金有流水'],
];

interface WalletOpeningViewProps {
  screen: WalletHomeScreen;
  status: WalletStatus;
}

/** Guides the user through the steps to open a wallet. */
export const WalletOpeningView = observer(({ screen, status }: WalletOpeningViewProps) => {
  const steps = openingSteps(status);
  const actions = { open: screen.open, fundPassword: screen.openFundPassword, realName: screen.openRealName };
  return (
    <div className="flex flex-col gap-12">
      <OpeningHead done={steps.filter(({ isDone }) => isDone).length} count={steps.length} />
      <WalletCard>
        <ol className="flex flex-col">
          {steps.map((step, index) => (
            <StepRow
              key={step.name}
              step={step}
              number={index + 1}
              isLast={index === steps.length - 1}
              isBusy={step.name === 'open' && screen.isBusy}
              onTap={actions[step.name]}
            />
          ))}
        </ol>
      </WalletCard>
      <ul className="mt-8 grid grid-cols-3 gap-8">
        {assurances.map(([Drawing, text]) => (
          <li key={text} className="flex flex-col items-center gap-8 text-center text-11 text-secondary">
            <span className="flex size-40 items-center justify-center rounded-full bg-accent-tint text-accent">
              <Drawing className="size-20" />
            </span>
            {text}
          </li>
        ))}
      </ul>
    </div>
  );
});

const OpeningHead = ({ done, count }: { done: number; count: number }) => (
  <header className="relative overflow-hidden rounded-20 bg-linear-135 from-brand to-brand-deep p-20 text-white">
    <WalletIcon aria-hidden="true" className="absolute -end-16 -top-16 size-140 text-white/10" />
    <span className="inline-flex rounded-full bg-white/16 px-10 py-3 text-11 font-bold">钱包开通</span>
    <h2 className="mt-12 text-[1.3125rem] font-black">三步开通你的钱包</h2>
    <p className="mt-4 text-12 text-white/80">开通后即可充值金豆、下单和送礼</p>
    <div className="mt-16 flex items-center gap-12">
      <div className="h-6 flex-1 overflow-hidden rounded-full bg-white/24">
        <div
          className="h-full rounded-full bg-white transition-[width] duration-300"
          style={{ width: `${(100 * done) / count}%` }}
        />
      </div>
      <span className="text-12 font-extrabold tabular-nums">
        {done}/{count}
      </span>
    </div>
  </header>
);

interface StepRowProps {
  step: OpeningStep;
  number: number;
  isLast: boolean;
  isBusy: boolean;
  onTap: () => void;
}

function StepRow({ step, number, isLast, isBusy, onTap }: StepRowProps) {
  const { name, title, description, actionLabel, reason, isDone, isEnabled } = step;
  const Drawing = icons[name];
  const isActive = isEnabled && !isDone;
  const isLocked = !isEnabled && !isDone;
  return (
    <li className="flex gap-12">
      <div className="flex flex-col items-center">
        <StepMark isDone={isDone} isActive={isActive}>
          {isDone ? <CheckIcon className="size-20" /> : number}
        </StepMark>
        {!isLast && <span className={`w-2 grow ${isDone ? 'bg-success/50' : 'bg-(--color-border)'}`} />}
      </div>
      <div className={`min-w-0 flex-1 pt-6 ${isLast ? '' : 'pb-22'}`}>
        <div className={`flex items-center gap-6 ${isLocked ? 'text-tertiary' : ''}`}>
          <Drawing className="size-18 shrink-0" />
          <h3 className="min-w-0 flex-1 text-15 font-bold">{title}</h3>
          {isDone && <span className="shrink-0 text-12 font-bold text-tone tone-success">已完成</span>}
          {isLocked && <span className="shrink-0 text-12">待解锁</span>}
        </div>
        <p className="mt-4 text-12 leading-[1.45] text-secondary">{description}</p>
        {reason && <p className="mt-8 rounded-10 bg-danger/8 px-10 py-8 text-12 text-danger">{reason}</p>}
        {isActive && (
          <Tappable
            label={actionLabel}
            disabled={isBusy}
            onTap={onTap}
            press="shrink"
            className="tap mt-12 flex min-h-40 w-full items-center justify-center rounded-12 bg-brand-gradient text-13 font-extrabold text-white"
          >
            {isBusy ? <LoadingIndicator className="text-white" /> : actionLabel}
          </Tappable>
        )}
      </div>
    </li>
  );
}

function StepMark({
  isDone,
  isActive,
  children,
}: {
  isDone: boolean;
  isActive: boolean;
  children: ReactNode;
}) {
  const look = isActive
    ? 'bg-accent text-on-accent shadow-[0_4px_12px] shadow-brand/35'
    : 'border-[1.5px] bg-page-background text-tertiary';
  return (
    <span
      className={`flex size-34 shrink-0 items-center justify-center rounded-full text-14 font-extrabold tabular-nums ${
        isDone ? 'bg-success text-white' : look
      }`}
    >
      {children}
    </span>
  );
}

import type { ReactNode } from 'react';
import { formatCentsPlain, type Money } from '@/core/money';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GoldBeanIcon } from '@/ui_kit/money';
import { AnimatedOverlay } from '@/ui_kit/motion/lights';

interface SpendingAccountCardProps {
  balance: Money;
  /** Disables both buttons during a payment. */
  busy: boolean;
  onRecharge: () => void;
  /** Set only for users with an income account. */
  onIncome?: () => void;
}

/** The card at the top of the wallet. It is dark in both themes. */
export const SpendingAccountCard = ({ balance, busy, onRecharge, onIncome }: SpendingAccountCardProps) => (
  <section className="relative overflow-hidden rounded-20 bg-linear-135 from-[#322868] via-[#1b1730] via-48% to-[#12101c] px-20 pt-16 pb-20 text-white shadow-[0_16px_36px_#1c144047] dark:inset-ring dark:inset-ring-white/10">
    <AnimatedOverlay period={4200} />
    <div className="relative">
      <div className="flex items-center justify-between">
        <Chip />
        <span className="text-12 font-extrabold tracking-[1.5px] text-white/54">Tavrel</span>
      </div>
      <p className="mt-24 text-12 text-white/60">消费账户</p>
      <p className="mt-5 flex items-center">
        <GoldBeanIcon className="me-7 size-32 shrink-0" />
        <span className="truncate text-[min(2.1875rem,10vw)] leading-tight font-black tracking-[-0.5px] tabular-nums">
          {formatCentsPlain(balance)}
        </span>
        <span className="ms-6 shrink-0 text-14 font-bold text-white/70">金豆</span>
      </p>
      <p className="mt-11 text-10 text-white/38">1 金豆 = 1 元 · 仅用于消费，不可提现</p>
      <div className="mt-22 flex gap-9">
        <CardButton onTap={busy ? undefined : onRecharge} className="bg-white text-[#181326]">
          {busy ? <LoadingIndicator className="text-[#181326]" /> : '充值'}
        </CardButton>
        {onIncome && (
          <CardButton
            onTap={busy ? undefined : onIncome}
            className="bg-white/12 text-white inset-ring inset-ring-white/16"
          >
            收益账户
          </CardButton>
        )}
      </div>
    </div>
  </section>
);

interface CardButtonProps {
  onTap?: () => void;
  className: string;
  children: ReactNode;
}

const CardButton = ({ onTap, className, children }: CardButtonProps) => (
  <Tappable
    onTap={onTap}
    press="shrink"
    className={`tap flex min-h-42 flex-1 items-center justify-center rounded-[13px] text-13 font-extrabold ${className}`}
  >
    {children}
  </Tappable>
);

/** The chip of a bank card. */
const Chip = () => (
  <svg viewBox="0 0 36 27" aria-hidden="true" className="h-27 w-36">
    <defs>
      <linearGradient id="chip" x1="0" y1="0" x2="1" y2="1">
        <stop stopColor="#f4e4b8" />
        <stop offset="1" stopColor="#c4a056" />
      </linearGradient>
    </defs>
    <rect x=".5" y=".5" width="35" height="26" rx="5.5" fill="url(#chip)" stroke="#fff" strokeOpacity=".16" />
    <path
      d="M18 1v25M1 9.5h10a3 3 0 0 1 3 3v2a3 3 0 0 1-3 3H1M35 9.5H25a3 3 0 0 0-3 3v2a3 3 0 0 0 3 3h10"
      fill="none"
      stroke="#8a6a2a"
      strokeOpacity=".55"
    />
  </svg>
);

import type { ReactNode } from 'react';
import { formatMoney, type Money } from '@/core/money';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import LockIcon from '~icons/ic/outline-lock-clock';
import TaxIcon from '~icons/ic/round-receipt';
import WithdrawingIcon from '~icons/ic/round-schedule';
import type { IncomeAccount } from '../income_account';
import { earnerLabel, incomeTaxHint, lockedIncomeNote } from './income_texts';

interface IncomeCardProps {
  income: IncomeAccount;
  onRecords: () => void;
}

/** The header of the income account: the total, and what can be withdrawn. */
export function IncomeCard({ income, onRecords }: IncomeCardProps) {
  const locked = lockedIncomeNote(income);
  const tax = incomeTaxHint(income);
  return (
    <section className="rounded-20 bg-linear-135 from-[#12453f] via-[#11282b] via-55% to-[#0e1519] p-20 pt-16 text-white shadow-[0_16px_36px_#0d2f2b40] dark:inset-ring dark:inset-ring-white/10">
      <div className="flex items-center gap-8">
        <span className="text-12 text-white/70">收益账户</span>
        <span className="rounded-full bg-white/14 px-8 py-2 text-10 font-bold">{earnerLabel(income)}</span>
        <Tappable onTap={onRecords} className="tap ms-auto text-12 font-bold text-white/80">
          提现记录 ›
        </Tappable>
      </div>
      <p className="mt-16 truncate text-[min(2.125rem,10vw)] leading-tight font-black tracking-[-0.5px] tabular-nums">
        {formatMoney(income.totalCents)}
      </p>
      <p className="mt-4 text-11 text-white/60">总收益 · 人民币</p>
      <dl className="mt-16 grid grid-cols-3 divide-x divide-white/12 rounded-14 bg-white/8 py-12">
        <Figure label="可提现" amount={income.withdrawableCents} className="text-[#7cf2c8]" />
        <Figure label="应税收入" amount={income.taxableCents} />
        <Figure label="免税收入" amount={income.exemptCents} />
      </dl>
      {(locked || tax || income.withdrawing) && (
        <div className="mt-14 flex flex-col gap-6 text-11 text-white/70">
          {locked && <Note icon={LockIcon}>{locked}</Note>}
          {tax && <Note icon={TaxIcon}>{tax}</Note>}
          {income.withdrawing && (
            <Note icon={WithdrawingIcon} className="text-[#7cf2c8]">
              有一笔提现正在处理中，可在「提现记录」查看进度
            </Note>
          )}
        </div>
      )}
    </section>
  );
}

const Figure = ({ label, amount, className = '' }: { label: string; amount: Money; className?: string }) => (
  <div className="min-w-0 px-6 text-center">
    <dt className="text-11 text-white/60">{label}</dt>
    <dd className={`mt-3 truncate text-[min(0.875rem,3.6vw)] font-extrabold tabular-nums ${className}`}>
      {formatMoney(amount)}
    </dd>
  </div>
);

interface NoteProps {
  icon: Icon;
  className?: string;
  children: ReactNode;
}

const Note = ({ icon: Drawing, className = '', children }: NoteProps) => (
  <p className={`flex gap-6 ${className}`}>
    <Drawing className="mt-1 size-13 shrink-0" />
    <span className="min-w-0">{children}</span>
  </p>
);

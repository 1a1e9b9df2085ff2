import type { CSSProperties, ReactNode } from 'react';
import { formatMoney, type Money } from '@/core/money';
import { percentText } from '@/core/values/numbers';
import PersonIcon from '~icons/ic/round-person';

/** The colours of the shares. The first one is the owner's. */
const shareColors = [
  'var(--color-accent)',
  '#06b6d4',
  '#ff6b35',
  '#ff6b9d',
  '#22c55e',
  '#f59e0b',
  '#0ea5e9',
  '#6366f1',
  '#14b8a6',
  '#38bdf8',
];

export const shareTone = (slotNo: number) =>
  ({ '--tone': shareColors[slotNo % shareColors.length] }) as CSSProperties;

/** The expected income of a share. */
export const ExpectedIncome = ({ amount }: { amount: Money }) =>
  amount > 0 && <p className="text-11 text-secondary tabular-nums">预计 {formatMoney(amount)}</p>;

interface IncomeSummaryProps {
  income: Money;
  /** The status of the split. */
  state: ReactNode;
  /** The owner's share has the number 0. */
  shares: readonly { slotNo: number; percent: number }[];
}

/** The income from the order and its distribution. */
export const IncomeSummary = ({ income, state, shares }: IncomeSummaryProps) => (
  <section className="rounded-[18px] border border-accent/18 bg-surface bg-linear-to-br from-accent/14 to-surface p-14 dark:from-accent/26">
    <div className="flex items-center justify-between gap-12 text-12 text-secondary">
      <h2 className="shrink-0">这单大神收入</h2>
      {state}
    </div>
    <p className="mt-4 text-22 font-black tabular-nums">{formatMoney(income)}</p>
    <div aria-hidden="true" className="mt-10 flex h-10 gap-2 overflow-hidden rounded-full bg-border">
      {shares.map(
        ({ slotNo, percent }) =>
          percent > 0 && (
            <span
              key={slotNo}
              className="min-w-2 basis-0 bg-(--tone) transition-[flex-grow]"
              style={{ ...shareTone(slotNo), flexGrow: percent }}
            />
          ),
      )}
    </div>
    <ul className="mt-10 flex flex-wrap gap-x-10 gap-y-4 text-11 text-secondary tabular-nums">
      {shares.map(({ slotNo, percent }) => (
        <li key={slotNo} className="flex items-center gap-5">
          <span className="size-7 rounded-full bg-(--tone)" style={shareTone(slotNo)} />
          {slotNo ? `第 ${slotNo} 份` : '你'} {percentText(percent)}
        </li>
      ))}
    </ul>
  </section>
);

interface OwnerRowProps {
  title: string;
  /** Undefined if the other shares leave nothing. */
  percent: number | undefined;
  income: Money;
  className: string;
}

/** The owner's share. */
export const OwnerRow = ({ title, percent, income, className }: OwnerRowProps) => (
  <div className={`flex items-center gap-10 border p-12 ${className}`}>
    <span className="flex size-26 shrink-0 items-center justify-center rounded-full bg-accent text-on-accent">
      <PersonIcon className="size-16" />
    </span>
    <div className="min-w-0 grow">
      <p className="text-14 font-bold">{title}</p>
      <p className="text-11 text-secondary">主接单人，负责开始服务与提交结单</p>
    </div>
    <div className="shrink-0 text-end">
      {percent ? (
        <>
          <p className="text-15 font-black text-accent tabular-nums">{percent}%</p>
          <ExpectedIncome amount={Math.round((income * percent) / 100)} />
        </>
      ) : (
        <p className="text-12 font-bold text-danger">比例不合法</p>
      )}
    </div>
  </div>
);

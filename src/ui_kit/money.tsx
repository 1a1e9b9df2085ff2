import type { SVGProps } from 'react';
import { formatBeans, formatCentsPlain, formatMoney, type Money } from '@/core/money';

/** As large as the surrounding text by default. */
export const GoldBeanIcon = (props: SVGProps<SVGSVGElement>) => (
  <svg
    viewBox="0 0 24 24"
    width="1em"
    height="1em"
    overflow="visible"
    role="img"
    aria-label="金豆"
    {...props}
  >
    <circle cx="12" cy="12" r="12" fill="#f59e0b" />
    <circle cx="12" cy="12" r="10.8" fill="#fde68a" />
    <circle cx="12" cy="12" r="9.4" fill="#fbb424" />
    <path
      fill="#fffbeb"
      d="M7.3 14.6c-1-3.3 1-7 4.5-7.9 2.9-.8 5.3.9 5.2 3.1-.1 1.7-1.5 2.3-2.9 2.7-1.1.3-1.6.8-2 1.9-.6 1.6-1.5 2.5-2.7 2.4-1-.1-1.7-.9-2.1-2.2z"
    />
  </svg>
);

interface GoldBeanAmountProps {
  amount: Money;
  showIcon?: boolean;
  /** In pixels. By default a little larger than the text. */
  iconSize?: number;
  showPlus?: boolean;
  showUnit?: boolean;
  /** The text's size, weight and colour. */
  className?: string;
}

/** An amount in gold beans, as buyers see it. */
export function GoldBeanAmount({
  amount,
  showIcon = true,
  iconSize,
  showPlus = false,
  showUnit = false,
  className = '',
}: GoldBeanAmountProps) {
  const size = iconSize ?? 'calc(1.05em + 1px)';
  const sign = amount < 0 ? '-' : showPlus && amount > 0 && '+';
  return (
    <span className={`inline-flex items-center whitespace-nowrap tabular-nums ${className}`}>
      {sign && <span>{sign}</span>}
      {showIcon && (
        <GoldBeanIcon className="mx-[0.2em] shrink-0 first:ms-0" style={{ width: size, height: size }} />
      )}
      <span>{(showUnit ? formatBeans : formatCentsPlain)(Math.abs(amount))}</span>
    </span>
  );
}

/** An amount as sellers see it, with "+" for income. */
export const SignedMoneyText = ({ amount, className }: { amount: Money; className?: string }) => (
  <span className={`tabular-nums ${className ?? ''}`}>
    {amount > 0 && '+'}
    {formatMoney(amount)}
  </span>
);

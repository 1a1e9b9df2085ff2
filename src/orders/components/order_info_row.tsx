import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';

interface OrderInfoRowProps {
  label: string;
  value: string;
  onTap?: () => void;
  /** What a tap does. */
  icon?: Icon;
}

/** One fact about an order. */
export const OrderInfoRow = ({ label, value, onTap, icon: Drawing }: OrderInfoRowProps) => {
  const text = <span className="min-w-0 wrap-anywhere">{value}</span>;
  return (
    <div className="flex items-baseline gap-16 text-13">
      <dt className="shrink-0 text-secondary">{label}</dt>
      <dd className="flex min-w-0 grow justify-end text-end font-bold tabular-nums">
        {onTap ? (
          <Tappable onTap={onTap} className="tap flex min-w-0 items-center gap-6 text-end">
            {text}
            {Drawing && <Drawing className="size-15 shrink-0 text-accent" />}
          </Tappable>
        ) : (
          text
        )}
      </dd>
    </div>
  );
};

export const OrderInfoList = ({ children }: { children: ReactNode }) => (
  <dl className="flex flex-col gap-8">{children}</dl>
);

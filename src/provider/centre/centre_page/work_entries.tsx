import type { CSSProperties } from 'react';
import type { ServiceOrderTab } from '@/orders/order_status';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import { centreCard } from '../centre_card';

const cells = [
  { tab: 'todo', label: '待接单' },
  { tab: 'ongoing', label: '进行中' },
  { tab: 'confirm', label: '待确认' },
] as const;

interface OrderCountsProps {
  counts: Partial<Record<ServiceOrderTab, number>> | undefined;
  onOpen: (tab: ServiceOrderTab) => void;
}

/** The provider's order counts by stage. */
export const OrderCounts = ({ counts, onOpen }: OrderCountsProps) => (
  <section aria-label="订单" className={`flex items-center py-2 ${centreCard}`}>
    {cells.map(({ tab, label }, index) => {
      const count = counts?.[tab];
      const isUrgent = tab === 'todo' && !!count;
      return (
        <Tappable
          key={tab}
          onTap={() => onOpen(tab)}
          className={`relative flex flex-1 flex-col items-center py-10 ${
            index
              ? 'before:absolute before:start-0 before:top-1/2 before:h-30 before:-translate-y-1/2 before:border-s'
              : ''
          }`}
        >
          <span
            className={`relative text-22 font-black tabular-nums ${isUrgent ? 'text-danger' : 'text-primary'}`}
          >
            {count ?? '--'}
            {isUrgent && <span className="absolute -end-10 top-4 size-7 rounded-full bg-danger" />}
          </span>
          <span className="mt-2 text-11 text-secondary">{label}</span>
        </Tappable>
      );
    })}
  </section>
);

interface EntryCardProps {
  icon: Icon;
  color: string;
  title: string;
  subtitle: string;
  onTap: () => void;
}

/** An entry for finding or managing orders. */
export const EntryCard = ({ icon: Drawing, color, title, subtitle, onTap }: EntryCardProps) => (
  <Tappable
    onTap={onTap}
    press="shrink"
    style={{ '--entry': color } as CSSProperties}
    className={`relative flex min-h-92 min-w-0 flex-1 flex-col justify-between gap-6 overflow-hidden bg-linear-135 from-(--entry)/12 to-transparent to-80% p-12 text-start dark:from-(--entry)/20 ${centreCard}`}
  >
    <Drawing className="absolute -end-8 -bottom-12 size-64 text-(--entry) opacity-10" />
    <span className="flex items-center gap-10">
      <span className="flex size-30 shrink-0 items-center justify-center rounded-10 bg-(--entry) text-white">
        <Drawing className="size-17" />
      </span>
      <span className="line-clamp-2 min-w-0 text-15 font-extrabold">{title}</span>
    </span>
    <span className="line-clamp-2 text-11 text-secondary">{subtitle}</span>
  </Tappable>
);

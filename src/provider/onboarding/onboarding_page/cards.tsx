import type { ReactNode } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import { maskedBy } from '@/ui_kit/theme/masked_by';
import { centreCard } from '../../centre/centre_card';

export const section = `p-18 ${centreCard}`;

interface HeadingProps {
  title: string;
  subtitle?: string;
  /** Shown at the end of the line. */
  children?: ReactNode;
}

export const SectionHeading = ({ title, subtitle, children }: HeadingProps) => (
  <div className="flex items-center justify-between gap-12">
    <div className="min-w-0">
      <h2 className="text-16 font-bold">{title}</h2>
      {subtitle && <p className="mt-2 text-12 text-secondary tabular-nums">{subtitle}</p>}
    </div>
    {children}
  </div>
);

interface TicketProps {
  /** The gradient classes of the head. */
  colors: string;
  icon: Icon;
  head: ReactNode;
  children: ReactNode;
}

/** Cuts out the notches at the sides, so that the background shows through. */
const notches = maskedBy(
  [
    'radial-gradient(circle at 0 50%, #0000 10.5px, #000 11px) 0 0 / 51% 100% no-repeat',
    'radial-gradient(circle at 100% 50%, #0000 10.5px, #000 11px) 100% 0 / 51% 100% no-repeat',
  ].join(','),
);

/** A card that looks like a ticket, with a coloured head and a perforated line. */
export const TicketCard = ({ colors, icon: Drawing, head, children }: TicketProps) => (
  <section className="drop-shadow-[0_6px_12px] drop-shadow-brand/8 dark:drop-shadow-none">
    <div
      className={`relative isolate overflow-hidden rounded-t-[24px] bg-linear-to-br px-18 pt-18 pb-16 text-white ${colors}`}
    >
      <div className="absolute inset-0 -z-1 bg-[radial-gradient(#ffffff2e_1px,#0000_1.5px)] bg-size-[14px_14px] mask-l-from-30%" />
      <Drawing className="absolute -top-14 -right-14 -z-1 size-130 rotate-12 text-white/14" />
      {head}
    </div>
    <div className="flex h-22 items-center bg-surface px-17" style={notches}>
      <span className="w-full border-t border-dashed border-accent/25" />
    </div>
    <div className="-mt-px rounded-b-[24px] bg-surface px-16 pt-2 pb-16">{children}</div>
  </section>
);

import type { ReactNode } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';

interface BadgeCardProps {
  title?: string;
  icon?: Icon;
  /** Shown in small type at the end of the title line. */
  note?: string;
  children: ReactNode;
}

/** A section of the badge pages. */
export const BadgeCard = ({ title, icon: Drawing, note, children }: BadgeCardProps) => (
  <section className="rounded-22 border bg-surface p-16">
    {title && (
      <header className="mb-10 flex items-center gap-8">
        {Drawing && <Drawing className="size-18 shrink-0 text-accent" />}
        <h2 className="shrink-0 text-15 font-extrabold">{title}</h2>
        {note && <p className="min-w-0 flex-1 text-right text-10 text-secondary">{note}</p>}
      </header>
    )}
    {children}
  </section>
);

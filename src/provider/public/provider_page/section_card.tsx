import type { ReactNode } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';

interface SectionCardProps {
  title: string;
  icon: Icon;
  children: ReactNode;
}

/** A section of a provider's page. */
export const ProviderSectionCard = ({ title, icon: Drawing, children }: SectionCardProps) => (
  <section>
    <h2 className="mb-12 flex items-center gap-6 text-16 font-extrabold">
      <Drawing className="size-16 shrink-0 text-accent" />
      {title}
    </h2>
    <div className="rounded-16 bg-surface p-14 shadow-card">{children}</div>
  </section>
);

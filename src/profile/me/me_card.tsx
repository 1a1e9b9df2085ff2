import type { ReactNode } from 'react';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';

/** The base of all cards on "我的". */
export const MeCard = ({ children, className = '' }: { children: ReactNode; className?: string }) => (
  <section className={`relative overflow-hidden rounded-20 bg-surface shadow-card ${className}`}>
    {children}
  </section>
);

/** A row of a card. The divider starts where the text starts. */
interface EntryRowProps {
  icon: Icon;
  /** The colour of the icon. Its background is a light tint of it. */
  color: string;
  title: string;
  subtitle?: string;
  trailingText?: string;
  /** A text colour class. */
  trailingColor?: string;
  busy?: boolean;
  onTap: () => void;
}

export const EntryRow = ({
  icon,
  color,
  title,
  subtitle,
  trailingText,
  trailingColor = 'text-accent',
  busy,
  onTap,
}: EntryRowProps) => (
  <Tappable
    label={title}
    aria-description={[subtitle, trailingText].filter(Boolean).join('，')}
    disabled={busy}
    onTap={onTap}
    press="tint"
    className="group relative flex min-h-54 w-full items-center gap-12 py-12 ps-14 pe-12 text-start"
  >
    <span className="absolute start-56 end-0 top-0 border-t group-first:hidden" />
    <IconTile icon={icon} color={color} size={30} />
    <span className="min-w-0 grow">
      <span className="block text-14 font-semibold">{title}</span>
      {subtitle && <span className="mt-2 block text-11 text-secondary">{subtitle}</span>}
    </span>
    {trailingText && <span className={`shrink-0 text-12 ${trailingColor}`}>{trailingText}</span>}
    <ChevronIcon className="-ms-6 size-16 shrink-0 text-tertiary rtl:-scale-x-100" />
  </Tappable>
);

interface CountShortcutProps {
  icon: Icon;
  color: string;
  label: string;
  count: number | undefined;
  onTap: () => void;
}

export const CountShortcut = ({ icon: Drawing, color, label, count = 0, onTap }: CountShortcutProps) => (
  <Tappable
    label={count > 0 ? `${label} ${count}` : label}
    onTap={onTap}
    className="flex min-w-0 flex-1 flex-col items-center gap-6 py-12"
  >
    <span className="relative" style={{ color }}>
      <Drawing className="size-22" />
      {count > 0 && (
        <span className="absolute -top-6 left-14 flex min-h-14 min-w-14 items-center justify-center rounded-full bg-danger px-4 text-[0.5625rem] leading-none font-extrabold text-white tabular-nums">
          {count}
        </span>
      )}
    </span>
    <span className="text-11 text-secondary">{label}</span>
  </Tappable>
);

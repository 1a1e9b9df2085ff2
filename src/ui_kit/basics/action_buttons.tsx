import ChevronIcon from '~icons/ic/round-chevron-right';
import type { Icon } from '../theme/icon';
import { LoadingIndicator } from './loading_indicator';
import { Tappable } from './tappable';

interface ActionButtonProps {
  label: string;
  /** The button is dimmed if this is missing. */
  onPressed?: () => void;
  /** Draws the button in the accent colour. False for a secondary action. */
  primary?: boolean;
  /** For destructive actions. */
  danger?: boolean;
  /** Shows that the action is running, and ignores taps. */
  busy?: boolean;
  icon?: Icon;
}

function lookOf(primary: boolean, danger: boolean, secondary: string) {
  if (danger) return 'border-transparent bg-danger text-white';
  return primary ? 'border-transparent bg-accent text-on-accent' : secondary;
}

/** The full-width button at the bottom of forms and sheets. */
export const PrimaryActionButton = ({
  label,
  onPressed,
  primary = true,
  danger = false,
  busy = false,
  icon: Drawing,
}: ActionButtonProps) => (
  <Tappable
    label={label}
    disabled={busy || !onPressed}
    onTap={onPressed}
    press="shrink"
    className={`flex min-h-48 w-full shrink-0 items-center justify-center gap-7 rounded-16 border px-14 text-13 font-extrabold ${lookOf(primary, danger, 'bg-page-background text-primary')} ${
      onPressed ? '' : 'opacity-50'
    }`}
  >
    {Drawing && <Drawing className="size-18 shrink-0" />}
    <span className="min-w-0 text-balance">{busy ? '处理中…' : label}</span>
  </Tappable>
);

interface GradientButtonProps {
  label: string;
  /** The button is dimmed if this is missing. */
  onPressed?: () => void;
  busy?: boolean;
  /** Lower, and without the slant of the sign-in button. */
  flat?: boolean;
}

/** The main action of a screen. */
export const GradientPrimaryButton = ({
  label,
  onPressed,
  busy = false,
  flat = false,
}: GradientButtonProps) => (
  <Tappable
    label={label}
    disabled={busy || !onPressed}
    onTap={onPressed}
    press="shrink"
    className={`relative isolate flex w-full shrink-0 items-center justify-center px-14 text-white ${
      flat ? 'min-h-48 text-14 font-extrabold' : 'min-h-56 text-16 font-extrabold tracking-[1.4px]'
    } ${onPressed ? '' : 'opacity-52'}`}
  >
    <span
      className={`absolute inset-0 -z-1 rounded-[15px] bg-brand-gradient ${
        flat ? 'shadow-[0_6px_14px] shadow-brand/22' : '-skew-x-7 shadow-[0_10px_18px] shadow-brand/30'
      }`}
    />
    {busy ? <LoadingIndicator className="text-white" /> : label}
  </Tappable>
);

interface PillButtonProps {
  label: string;
  onTap: () => void;
  /** Emphasises an action that is still open, such as "follow" or "join". */
  primary?: boolean;
  danger?: boolean;
  busy?: boolean;
}

/** The small button at the end of a row. */
export const PillButton = ({
  label,
  onTap,
  primary = false,
  danger = false,
  busy = false,
}: PillButtonProps) => (
  <Tappable
    label={label}
    disabled={busy}
    onTap={onTap}
    className={`tap flex min-h-32 min-w-70 shrink-0 items-center justify-center rounded-10 border px-10 text-11 font-bold ${lookOf(primary, danger, 'bg-surface text-secondary')}`}
  >
    {busy ? <LoadingIndicator className={primary || danger ? 'text-white' : ''} dotSize={4} /> : label}
  </Tappable>
);

interface TextLinkButtonProps {
  label: string;
  onTap: () => void;
  /** Replaces the default size, line height, padding and colour. */
  className?: string;
}

/** A text link, alone or inside a text. */
export const TextLinkButton = ({
  label,
  onTap,
  className = 'px-1 py-3 text-12 text-accent',
}: TextLinkButtonProps) => (
  <Tappable onTap={onTap} className={`font-extrabold ${className}`}>
    {label}
  </Tappable>
);

/** Opens the full list below its first few entries. */
export const ShowAllEntry = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <Tappable
    onTap={onTap}
    className="tap mt-4 flex w-full items-center justify-center px-12 py-8 text-12 font-semibold text-secondary"
  >
    {label}
    <ChevronIcon className="size-15 rtl:-scale-x-100" />
  </Tappable>
);

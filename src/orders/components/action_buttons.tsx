import { FootBar } from '@/ui_kit/basics/foot_bar';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';

const looks = {
  primary: 'border-transparent bg-accent text-on-accent font-extrabold',
  secondary: 'bg-page-background font-bold',
  danger: 'border-danger/40 bg-page-background font-bold text-danger',
};

export interface ActionBarItem {
  label: string;
  onTap: () => void;
  /** The main action, other actions, or a destructive one. */
  kind: keyof typeof looks;
  enabled?: boolean;
  busy?: boolean;
}

/** A button for an order or a quote. The caller sets its width. */
export const ActionBarButton = ({
  label,
  onTap,
  kind,
  enabled = true,
  busy = false,
  className = '',
}: ActionBarItem & { className?: string }) => (
  <Tappable
    label={label}
    disabled={!enabled || busy}
    onTap={onTap}
    press="shrink"
    className={`flex min-h-44 min-w-0 items-center justify-center rounded-[13px] border px-14 text-13 transition-[opacity,scale] duration-160 disabled:opacity-50 ${looks[kind]} ${className}`}
  >
    {busy ? (
      <LoadingIndicator className="text-current" />
    ) : (
      <span className="line-clamp-2 text-balance wrap-anywhere">{label}</span>
    )}
  </Tappable>
);

interface OrderActionBarProps {
  /** A weight of 2 makes a button twice as wide. */
  items: readonly (ActionBarItem & { weight?: number })[];
}

/** The actions at the bottom of a page. */
export const OrderActionBar = ({ items }: OrderActionBarProps) => (
  <FootBar className="flex gap-10">
    {items.map(({ weight = 1, ...item }) => (
      <span key={item.label} className="flex min-h-46 min-w-0 basis-0" style={{ flexGrow: weight }}>
        <ActionBarButton {...item} className="grow" />
      </span>
    ))}
  </FootBar>
);

import { FootBar } from '@/ui_kit/basics/foot_bar';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { once } from '@/ui_kit/touch';

const looks = {
  primary: 'border-transparent bg-accent text-on-accent font-extrabold',
  secondary: 'bg-page-background font-bold',
  danger: 'border-danger/40 bg-page-background font-bold text-danger',
};

export interface ActionBarItem {
  label: string;
  onTap: () => void;
  /** What matters most, the other choices, and what ends something. */
  kind: keyof typeof looks;
  enabled?: boolean;
  busy?: boolean;
}

/** A button that moves an order or a quote on. Its width is up to where it stands. */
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
    onTap={once(onTap)}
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
  /** An item with a weight of 2 is twice as wide as the others. */
  items: readonly (ActionBarItem & { weight?: number })[];
}

/** What can be done on a page, at its foot. */
export const OrderActionBar = ({ items }: OrderActionBarProps) => (
  <FootBar className="flex gap-10">
    {items.map(({ weight = 1, ...item }) => (
      <span key={item.label} className="flex min-h-46 min-w-0 basis-0" style={{ flexGrow: weight }}>
        <ActionBarButton {...item} className="grow" />
      </span>
    ))}
  </FootBar>
);

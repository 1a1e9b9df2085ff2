import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';

interface SlantedPillButtonProps {
  icon: Icon;
  label: string;
  /** For screen readers, if the label says too little. */
  name?: string;
  /** The fill colour while the button is on. Undefined while it is off. */
  color?: string;
  disabled?: boolean;
  onTap: () => void;
}

/** A slanted button with an upright label. */
export const SlantedPillButton = ({
  icon: Drawing,
  label,
  name,
  color,
  disabled,
  onTap,
}: SlantedPillButtonProps) => (
  <Tappable
    label={name}
    aria-pressed={color !== undefined}
    disabled={disabled}
    onTap={onTap}
    press="shrink"
    className={`tap relative isolate flex min-h-38 w-full items-center justify-center gap-6 px-12 text-12 font-bold tabular-nums ${
      color ? 'text-white' : 'text-secondary'
    }`}
  >
    <span
      className={`absolute inset-0 -z-1 -skew-x-8 rounded-10 ${color ? '' : 'border bg-surface'}`}
      style={{
        backgroundImage:
          color && `linear-gradient(90deg, ${color}, color-mix(in srgb, ${color} 80%, transparent))`,
      }}
    />
    <Drawing className="size-14 shrink-0" />
    {label}
  </Tappable>
);

import { Tappable } from './tappable';

interface ToggleSwitchProps {
  value: boolean;
  /** Called to flip the value. */
  onTap: () => void;
  label: string;
  enabled?: boolean;
  /** Ignores taps while the change is pending, without looking disabled. */
  busy?: boolean;
}

/** The look of a switch, for rows that handle the tap themselves. */
export const SwitchTrack = ({ value, enabled = true }: { value: boolean; enabled?: boolean }) => {
  const off = enabled ? 'bg-(--text-color-tertiary)/28' : 'bg-(--text-color-tertiary)/16';
  const on = 'bg-accent forced-colors:bg-[Highlight]';
  return (
    <span
      className={`inline-flex h-28 w-48 shrink-0 rounded-14 p-3 transition ease-linear forced-colors:outline ${value ? on : off} ${
        enabled ? '' : 'opacity-50'
      }`}
    >
      <span
        className={`size-22 rounded-full shadow-[0_1px_4px_#00000024] transition-transform ${
          enabled ? 'bg-white' : 'bg-white/70'
        } ${value ? 'translate-x-20 forced-colors:bg-[HighlightText] rtl:-translate-x-20' : 'forced-colors:bg-[CanvasText]'}`}
      />
    </span>
  );
};

export const ToggleSwitch = ({ value, onTap, label, enabled = true, busy = false }: ToggleSwitchProps) => (
  <Tappable
    role="switch"
    aria-checked={value}
    label={label}
    disabled={!enabled || busy}
    onTap={onTap}
    press="none"
    className="tap inline-flex shrink-0"
  >
    <SwitchTrack value={value} enabled={enabled} />
  </Tappable>
);

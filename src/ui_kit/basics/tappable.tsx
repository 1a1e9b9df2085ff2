import type { ComponentProps } from 'react';
import { lightHaptic } from '../theme/haptics';

const pressLooks = {
  fade: 'enabled:active:opacity-60',
  shrink: 'enabled:active:scale-98',
  /** For rows and menu items, which reach from edge to edge. */
  tint: 'enabled:active:bg-accent-tint',
  none: '',
};

interface TappableProps extends Omit<ComponentProps<'button'>, 'onClick' | 'aria-label'> {
  /** Without it the button is disabled. */
  onTap?: () => void;
  /** What a screen reader calls it, when its content does not say that. */
  label?: string;
  /** How it answers the finger. */
  press?: keyof typeof pressLooks;
  /** No haptic: it answers in another way, or changes nothing. */
  quiet?: boolean;
}

/** Whatever can be tapped. Inside a tappable row it acts alone: the row does not hear the tap. */
export const Tappable = ({
  onTap,
  label,
  press = 'fade',
  quiet = false,
  disabled = !onTap,
  className = '',
  ...rest
}: TappableProps) => (
  // biome-ignore lint/correctness/noRestrictedElements: all others are made of this one
  <button
    type="button"
    {...rest}
    aria-label={label}
    disabled={disabled}
    onClick={(event) => {
      event.stopPropagation();
      if (!quiet) lightHaptic();
      onTap?.();
    }}
    className={`${pressLooks[press]} ${className}`}
  />
);

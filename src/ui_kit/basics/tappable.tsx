import type { ComponentProps } from 'react';
import { watchTapped } from '../tap_guard';
import { lightHaptic } from '../theme/haptics';
import { lastTouch } from '../touch';

const pressLooks = {
  fade: 'enabled:active:opacity-60',
  shrink: 'enabled:active:scale-98',
  /** For rows and menu items that fill the width. */
  tint: 'enabled:active:bg-accent-tint',
  none: '',
};

interface TappableProps extends Omit<ComponentProps<'button'>, 'onClick' | 'aria-label'> {
  /** The button is disabled if this is missing. */
  onTap?: () => void;
  /** For screen readers, if the content does not say it. */
  label?: string;
  /** The look while pressed. */
  press?: keyof typeof pressLooks;
  /** Turns off the vibration. */
  quiet?: boolean;
  /** Reacts to the touch itself. Browsers send no click if the touches of two thumbs overlap. */
  instant?: boolean;
}

/** The base of all buttons. Inside a tappable row, its taps do not reach the row. */
export const Tappable = ({
  onTap,
  label,
  press = 'fade',
  quiet = false,
  instant = false,
  disabled = !onTap,
  className = '',
  ...rest
}: TappableProps) => {
  const tap = ({ currentTarget }: { currentTarget: Element }) => {
    watchTapped(currentTarget);
    if (!quiet) lightHaptic();
    onTap?.();
  };
  return (
    // biome-ignore lint/correctness/noRestrictedElements: the base of all other buttons
    <button
      type="button"
      onPointerDown={(event) => instant && lastTouch() && tap(event)}
      {...rest}
      aria-label={label}
      disabled={disabled}
      onClick={(event) => {
        event.stopPropagation();
        // Clicks by keyboard and screen reader follow no touch.
        if (!instant || !lastTouch()) tap(event);
      }}
      className={`${pressLooks[press]} ${className}`}
    />
  );
};

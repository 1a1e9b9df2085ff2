import type { SyntheticEvent } from 'react';
import { hapticSetting } from '@/core/config/appearance';
import { vibrate } from '@/platform/haptics';

/** What every tap answers with, unless the user switched "操作时震动" off. */
export function lightHaptic() {
  if (hapticSetting.enabled) vibrate('light');
}

export function mediumHaptic() {
  if (hapticSetting.enabled) vibrate('medium');
}

/**
 * Makes a tap handler that first gives the light haptic. A button inside a tappable row acts alone: the row
 * does not hear the tap.
 */
export const withOperationHaptic =
  (action: () => void, silent = false) =>
  (event: SyntheticEvent) => {
    event.stopPropagation();
    if (!silent) lightHaptic();
    action();
  };

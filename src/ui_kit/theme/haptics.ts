import { hapticSetting } from '@/core/config/appearance';
import { vibrate } from '@/platform/haptics';

/** The vibration for taps, unless the user has turned off "操作时震动". */
export function lightHaptic() {
  if (hapticSetting.enabled) vibrate('light');
}

export function mediumHaptic() {
  if (hapticSetting.enabled) vibrate('medium');
}

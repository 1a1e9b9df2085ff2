import { hapticSetting } from '@/core/config/appearance';
import { vibrate } from '@/platform/haptics';

/** What every tap answers with, unless the user switched "操作时震动" off. */
export function lightHaptic() {
  if (hapticSetting.enabled) vibrate('light');
}

export function mediumHaptic() {
  if (hapticSetting.enabled) vibrate('medium');
}

import { AppError } from '@/core/values/errors';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthMode } from './youth_mode';

const refusalOf = (feature: string) => `青少年模式下暂不支持${feature}`;

/** Returns whether youth mode blocks a feature, and shows a toast if so. `feature` is a verb: "下单". */
export function youthModeGate(feature: string): boolean {
  const isBlocked = youthMode.status.enabled;
  if (isBlocked) showWarningToast(refusalOf(feature));
  return isBlocked;
}

/** Throws instead of showing a toast, for requests whose screen shows the error. */
export function forbidInYouthMode(feature: string) {
  if (youthMode.status.enabled) throw new AppError(refusalOf(feature));
}

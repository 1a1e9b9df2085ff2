import { AppError } from '@/core/values/errors';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthMode } from './youth_mode';

const refusalOf = (feature: string) => `青少年模式下暂不支持${feature}`;

/** Whether youth mode blocks a feature. If so, the user is told with a toast. `feature` is a verb: "下单". */
export function youthModeGate(feature: string): boolean {
  const isBlocked = youthMode.status.enabled;
  if (isBlocked) showWarningToast(refusalOf(feature));
  return isBlocked;
}

/** The same for requests that report failures to their screen. */
export function forbidInYouthMode(feature: string) {
  if (youthMode.status.enabled) throw new AppError(refusalOf(feature));
}

import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthMode } from './youth_mode';

/** Whether youth mode forbids a feature, which the user is then told. `feature` says what for: "下单". */
export function youthModeGate(feature: string): boolean {
  const isBlocked = youthMode.status.enabled;
  if (isBlocked) showWarningToast(`青少年模式下暂不支持${feature}`);
  return isBlocked;
}

import { reaction } from 'mobx';
import { networkMonitor } from '@/core/network';
import { debounced } from '@/core/values/tasks';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';

/** On a flickering connection there are no toasts: a change must last this long. */
const STABLE_MS = 4000;

/** Shows a toast when the connection is lost or restored. */
export function watchNetwork() {
  let reported = networkMonitor.availability;
  const report = debounced(STABLE_MS, () => {
    if (networkMonitor.availability === reported) return;
    reported = networkMonitor.availability;
    if (reported === 'offline') showWarningToast('网络连接已断开');
    else showSuccessToast('网络已恢复');
  });
  reaction(() => networkMonitor.availability, report);
}

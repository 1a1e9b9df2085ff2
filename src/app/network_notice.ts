import { reaction } from 'mobx';
import { networkMonitor } from '@/core/network';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';

/** Shows a toast when the connection is lost or restored. */
export function watchNetwork() {
  reaction(
    () => networkMonitor.availability,
    (availability) => {
      if (availability === 'offline') showWarningToast('网络连接已断开');
      else showSuccessToast('网络已恢复');
    },
  );
}

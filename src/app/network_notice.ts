import { reaction } from 'mobx';
import { networkMonitor } from '@/core/network';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';

/** Tells the user when the connection goes and when it is back. */
export function watchNetwork() {
  reaction(
    () => networkMonitor.availability,
    (availability) => {
      if (availability === 'offline') showWarningToast('网络连接已断开');
      else showSuccessToast('网络已恢复');
    },
  );
}

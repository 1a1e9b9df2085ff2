import { accounts } from '@/core/session/accounts';
import { session } from '@/core/session/session';
import { replaceAll } from '@/ui_kit/navigation';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import LockResetIcon from '~icons/ic/round-lock-reset';
import { pages } from '../navigation/pages';
import { firstPageStands } from './first_page';

let isRunning = false;

/**
 * Tells the user once that the app can no longer act for them, and leads to the login page. Somebody who
 * signed out on purpose hears nothing.
 */
export async function forceRelogin(message: string) {
  if (session.isDiscarded || isRunning) return;
  isRunning = true;
  try {
    await firstPageStands;
    await accounts.removeActiveAccount().catch(() => undefined);
    await showConfirmDialog({
      title: '需要重新登录',
      message,
      confirmLabel: '重新登录',
      showCancel: false,
      dismissible: false,
      danger: true,
      icon: LockResetIcon,
    });
    replaceAll(pages.login);
  } finally {
    isRunning = false;
  }
}

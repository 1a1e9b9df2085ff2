import { accounts } from '@/core/session/accounts';
import { activeAccountId, pageLoad, setActiveAccount } from '@/core/session/active_account';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import LockResetIcon from '~icons/ic/round-lock-reset';
import { firstPageStands } from './first_page';

/** Explains once why the user has to sign in again, and opens the login page. */
export async function forceRelogin(message: string) {
  const accountId = activeAccountId();
  if (!accountId) return;
  await firstPageStands;
  await accounts.remove(accountId).catch(() => undefined);
  // The user may have signed out or switched accounts meanwhile, or the dialog may be open already.
  if (activeAccountId() !== accountId) return;
  setActiveAccount(undefined);
  await showConfirmDialog({
    title: '需要重新登录',
    message,
    confirmLabel: '重新登录',
    showCancel: false,
    dismissible: false,
    danger: true,
    icon: LockResetIcon,
  });
  await pageLoad.startAnew();
}

import { observable } from 'mobx';
import { retryUntilSuccess } from '@/core/values/tasks';
import { holdBack, loadAnew } from '@/ui_kit/navigation';
import { PENDING_LINK } from '../navigation/deep_links';

const TOAST_KEY = 'kelvaro.account.toast';

/** Set from a change of account until the reload. The former account's pages are covered and ignore Back. */
export const accountChange = observable({ isLoading: false });
holdBack(() => accountChange.isLoading);

/** Reloads the app for the active account. The toast shows after the reload. */
export async function loadForAccount(toast = ''): Promise<void> {
  if (!accountChange.isLoading) {
    accountChange.isLoading = true;
    forgetFormerAccount();
    sessionStorage.setItem(TOAST_KEY, toast);
    await retryUntilSuccess(requireServer);
    loadAnew();
  }
  // Never resolves, so that callers don't continue during the reload.
  await new Promise(() => {});
}

/** Clears the state of the former account, such as the selected tab. */
function forgetFormerAccount() {
  for (const key of Object.keys(sessionStorage)) if (key !== PENDING_LINK) sessionStorage.removeItem(key);
}

/** Throws if the server is unreachable, because a reload would then show the browser's error page. */
async function requireServer() {
  const { ok } = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(8000) });
  if (!ok) throw new Error('The server is down');
}

/** Returns the toast of the change of account that caused this page load, or undefined. */
export function takeAccountToast(): string | undefined {
  const toast = sessionStorage.getItem(TOAST_KEY) ?? undefined;
  sessionStorage.removeItem(TOAST_KEY);
  return toast;
}

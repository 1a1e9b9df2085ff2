import { retryUntilSuccess } from '@/core/values/tasks';
import { loadAnew, replaceAll } from '@/ui_kit/navigation';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { pages } from '../navigation/pages';

const TOAST_KEY = 'kelvaro.account.toast';

let isLoading = false;

/** Reloads the app for the active account. The toast shows after the reload. */
export async function loadForAccount(toast = ''): Promise<void> {
  if (!isLoading) {
    isLoading = true;
    // Contains state of the previous account, such as the selected tab.
    sessionStorage.clear();
    sessionStorage.setItem(TOAST_KEY, toast);
    await retryUntilSuccess(requireServer);
    loadAnew();
  }
  // Never resolves, so that callers don't continue during the reload.
  await new Promise(() => {});
}

/** Throws if the server is unreachable, because a reload would then show the browser's error page. */
async function requireServer() {
  try {
    const { ok } = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(8000) });
    if (!ok) throw new Error('The server is down');
  } catch (error) {
    coverFormerAccount();
    throw error;
  }
}

let isCovered = false;

function coverFormerAccount() {
  if (isCovered) return;
  isCovered = true;
  replaceAll(pages.login);
  showSuccessToast(takeAccountToast() ?? '');
}

/** Returns the toast of the change of account that caused this page load, or undefined. */
export function takeAccountToast(): string | undefined {
  const toast = sessionStorage.getItem(TOAST_KEY) ?? undefined;
  sessionStorage.removeItem(TOAST_KEY);
  return toast;
}

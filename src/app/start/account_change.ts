import { untilItSucceeds } from '@/core/values/tasks';
import { loadAnew, replaceAll } from '@/ui_kit/navigation';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { pages } from '../navigation/pages';

const TOAST_KEY = 'kelvaro.account.toast';

let isLoading = false;

/** Loads the app anew for the account that is active now. The next page shows the toast. */
export async function loadForAccount(toast = ''): Promise<void> {
  if (!isLoading) {
    isLoading = true;
    // What this tab remembers, such as the open tab of the main shell, belongs to the former account.
    sessionStorage.clear();
    sessionStorage.setItem(TOAST_KEY, toast);
    await untilItSucceeds(findServer);
    loadAnew();
  }
  // Nobody goes on while the page is being replaced.
  await new Promise(() => {});
}

/** Without the server the browser would replace the app by an error page. */
async function findServer() {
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

/** The toast that the page before this one left; undefined when the account has not just changed. */
export function takeAccountToast(): string | undefined {
  const toast = sessionStorage.getItem(TOAST_KEY) ?? undefined;
  sessionStorage.removeItem(TOAST_KEY);
  return toast;
}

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
    // Holds state of the former account, such as the open tab of the main shell.
    sessionStorage.clear();
    sessionStorage.setItem(TOAST_KEY, toast);
    await untilItSucceeds(findServer);
    loadAnew();
  }
  // Callers must not continue while the page is being replaced.
  await new Promise(() => {});
}

/** Throws if the server is unreachable: a reload would replace the app with the browser's error page. */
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

/** The toast for a change of account that led to this page load; undefined without such a change. */
export function takeAccountToast(): string | undefined {
  const toast = sessionStorage.getItem(TOAST_KEY) ?? undefined;
  sessionStorage.removeItem(TOAST_KEY);
  return toast;
}

import { preferences } from '@/platform/storage';

/*
 * One page load serves one account. Once any window changes the device's active account, this page can
 * neither send nor store anything, and the app reloads.
 */

const KEY = 'kelvaro.account.active';

const storedId = () => preferences.read(KEY)?.trim() || undefined;

/** The account of this page load. Tests have none: they change accounts in place. */
let own: { id: string | undefined } | undefined;
/** This window changed the account itself. It reloads once the user has read the message. */
let hasLeft = false;

/**
 * Start-up sets how the app reloads for another account; the toast is shown afterwards. Does nothing in
 * tests.
 */
export const pageLoad = { startAnew: async (_toast?: string): Promise<void> => {} };

const isOver = (): boolean => own !== undefined && own.id !== storedId();

/** The account whose data the app keeps and shows. Its id is not the person's chat user id. */
export const activeAccountId = (): string | undefined => (isOver() ? undefined : storedId());

export function setActiveAccount(id: string | undefined): void {
  if (id) preferences.write(KEY, id);
  else preferences.remove(KEY);
  // The login page has no account and keeps the first one that signs in.
  if (own && !own.id) own = { id };
  hasLeft = isOver();
}

/** Whether the account has changed, so that this page must stop. */
export function isAccountOutdated(): boolean {
  if (!isOver()) return false;
  if (!hasLeft) void pageLoad.startAnew();
  return true;
}

/** Start-up calls this once. A window that slept meanwhile notices the change when it is shown again. */
export function watchAccount(): void {
  own = { id: storedId() };
  for (const event of ['storage', 'pageshow']) globalThis.window?.addEventListener(event, isAccountOutdated);
}

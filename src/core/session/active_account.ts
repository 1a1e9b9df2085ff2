import { preferences } from '@/platform/storage';

/*
 * One page load serves one account. Once the device has another active account, whichever window changed it, this
 * page may neither send nor keep anything, and the app loads anew.
 */

const KEY = 'kelvaro.account.active';

const storedId = () => preferences.read(KEY)?.trim() || undefined;

/** The account of this page load. Tests have none: they change accounts in place. */
let own: { id: string | undefined } | undefined;
/** This window has changed the account itself, and starts anew once the user has read why. */
let hasLeft = false;

/** Start-up sets how the app loads anew for another account. The next page shows the toast. Tests have no page. */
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
export function standsAside(): boolean {
  if (!isOver()) return false;
  if (!hasLeft) void pageLoad.startAnew();
  return true;
}

/** Start-up calls this once. A window that slept meanwhile notices the change when it is shown again. */
export function watchAccount(): void {
  own = { id: storedId() };
  for (const event of ['storage', 'pageshow']) globalThis.window?.addEventListener(event, standsAside);
}

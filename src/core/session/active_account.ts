import { preferences } from '@/platform/storage';

/*
 * The windows of one browser share the session and the active account. Once another window has changed the
 * account, this one still shows the old one's pages: it may neither send nor keep anything, and starts anew.
 */

const KEY = 'kelvaro.account.active';

const storedId = () => preferences.read(KEY)?.trim() || undefined;

/** The account that this window works for, from its start on. */
let own: { id: string | undefined } | undefined;
let startAnew = () => {};

const isOvertaken = (): boolean => own !== undefined && own.id !== storedId();

/** The account whose data the app keeps and shows. Its id is not the person's chat user id. */
export const activeAccountId = (): string | undefined => (isOvertaken() ? undefined : storedId());

export function setActiveAccount(id: string | undefined): void {
  if (id) preferences.write(KEY, id);
  else preferences.remove(KEY);
  if (own) own = { id };
}

/** Whether this window may do nothing any more. Then it starts anew. */
export function standsAside(): boolean {
  if (!isOvertaken()) return false;
  startAnew();
  return true;
}

/** Start-up calls this once. A window that slept meanwhile hears of the change when it is shown again. */
export function watchOtherWindows(restart: () => void): void {
  own = { id: storedId() };
  startAnew = restart;
  for (const event of ['storage', 'pageshow']) globalThis.window?.addEventListener(event, standsAside);
}

import { onSessionCleared } from '@/core/session/session_events';
import { onIncomingLink } from '@/platform/links';
import { isOpenFor, push } from '@/ui_kit/navigation';
import { pages } from './pages';

type AppLink = { type: 'group'; groupNo: string } | { type: 'login'; code: string };

/** Reads a link from another app or a scanned code. Uses only the query, because some codes contain nothing else. */
export function parseAppLink(text: string): AppLink | undefined {
  const query = URL.parse(text.trim(), 'app://link/')?.searchParams;
  const given = (name: string) => query?.get(name)?.trim() ?? '';
  const [groupNo, code] = [given('groupNo'), given('sid')];
  if (given('type') === 'group' && /^[0-9A-Za-z]{1,32}$/.test(groupNo)) return { type: 'group', groupNo };
  if (given('type') === 'login' && code) return { type: 'login', code };
  return undefined;
}

/** Resolves when the user has closed the page. */
export const openAppLink = (link: AppLink): Promise<unknown> =>
  link.type === 'group'
    ? push(pages.findGroup, { groupNo: link.groupNo })
    : push(pages.scanLoginConfirm, { code: link.code });

/** The link that has not been opened yet is stored under this key, because a login may need a reload. */
export const PENDING_LINK = 'kelvaro.pending_link';

/** Undefined in tests, which run in Node. */
const storage = globalThis.sessionStorage as Storage | undefined;

/** Opens links into the app once the user has signed in and the main shell is open. */
class DeepLinks {
  private isReady = false;
  /** The link whose page is open. */
  private opened: string | undefined;

  /** Called once at start-up. */
  start() {
    onSessionCleared(() => {
      this.isReady = false;
      // The login may have expired when the page asked for its content.
      if (this.opened) storage?.setItem(PENDING_LINK, this.opened);
    });
    onIncomingLink((text) => {
      if (parseAppLink(text)) storage?.setItem(PENDING_LINK, text);
      this.openPending();
    });
  }

  /** Called when the main shell is open. */
  markReady() {
    this.isReady = true;
    this.openPending();
  }

  private async openPending() {
    const text = storage?.getItem(PENDING_LINK) ?? '';
    const link = parseAppLink(text);
    if (!this.isReady || !link) return;
    storage?.removeItem(PENDING_LINK);
    // Tapped again in the other app.
    if (isOpenFor(link.type === 'group' ? link.groupNo : link.code)) return;
    this.opened = text;
    await openAppLink(link);
    if (this.opened === text) this.opened = undefined;
  }
}

export const deepLinks = new DeepLinks();

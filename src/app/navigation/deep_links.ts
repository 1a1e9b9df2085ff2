import { onSessionCleared } from '@/core/session/session_events';
import { onIncomingLink } from '@/platform/links';
import { push } from '@/ui_kit/navigation';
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

export function openAppLink(link: AppLink) {
  if (link.type === 'group') void push(pages.findGroup, { groupNo: link.groupNo });
  else void push(pages.scanLoginConfirm, { code: link.code });
}

/** Opens links into the app once the user has signed in and the main shell is open. */
class DeepLinks {
  private isReady = false;
  /** The newest link that has not been opened yet. */
  private pending: AppLink | undefined;

  /** Called once at start-up. */
  start() {
    onSessionCleared(() => {
      this.isReady = false;
    });
    onIncomingLink((text) => {
      this.pending = parseAppLink(text) ?? this.pending;
      this.openPending();
    });
  }

  /** Called when the main shell is open. */
  markReady() {
    this.isReady = true;
    this.openPending();
  }

  private openPending() {
    const link = this.pending;
    if (!this.isReady || !link) return;
    this.pending = undefined;
    openAppLink(link);
  }
}

export const deepLinks = new DeepLinks();

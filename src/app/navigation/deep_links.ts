import { onSessionCleared } from '@/core/session/session_events';
import { onIncomingLink } from '@/platform/links';
import { push } from '@/ui_kit/navigation';
import { pages } from './pages';

/** What a link into the app asks for. */
type AppLink = { type: 'group'; groupNo: string } | { type: 'login'; code: string };

/** Reads links from other apps and scanned codes. Only their query counts; some codes hold nothing else. */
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

/** Opens what a link asks for once a signed-in user has the main shell in front. */
class DeepLinks {
  private isReady = false;
  /** A newer link takes the place of an older one that still waits. */
  private pending: AppLink | undefined;

  /** Start-up calls this once. */
  start() {
    onSessionCleared(() => {
      this.isReady = false;
    });
    onIncomingLink((text) => {
      this.pending = parseAppLink(text) ?? this.pending;
      this.openPending();
    });
  }

  /** The main shell stands. */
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

import { SIGNED_OUT } from '@/auth/account_session';
import { finishLeaving } from '@/auth/left_accounts';
import { hapticSetting } from '@/core/config/appearance';
import { accountIdOf, accounts } from '@/core/session/accounts';
import { fetchCurrentUser } from '@/core/session/fetch_current_user';
import { session } from '@/core/session/session';
import { activeAccountId } from '@/core/storage/cache_store';
import type { JsonObject } from '@/core/values/readers';
import { withTimeout } from '@/core/values/tasks';
import { followHistory, preload, replaceAll } from '@/ui_kit/navigation';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { pages } from '../navigation/pages';
import { clearBadge } from '../push/badge_sync';
import { launchScope, loadUserServices } from '../user_services/load_user_services';
import { startUrgentServices } from '../user_services/urgent_services';
import { takeAccountToast } from './account_change';
import { leaveLaunchScreen } from './launch_screen';

const PATIENCE_MS = 8000;

let markStanding = () => {};
/** Whoever has something to tell the user during the start waits until there is a page to say it on. */
export const firstPageStands = new Promise<void>((resolve) => {
  markStanding = resolve;
});

/** Opens the app with the main shell or the login page. The launch look stays until it can be shown. */
export async function openFirstPage() {
  hapticSetting.load();
  const toast = takeAccountToast();
  // An account that has just been entered needs no check.
  const isSignedIn = toast === undefined ? await tryStoredSession() : session.hasCompleteSession();
  const page = isSignedIn ? pages.mainShell : pages.login;
  if (page === pages.login) void clearBadge();
  await preload(page);
  replaceAll(page);
  const isCovered = followHistory(() => activeAccountId() ?? '');
  // The main shell starts them when it is seen, and youth mode cannot wait for that.
  if (isCovered && isSignedIn) startUserServices().catch(() => undefined);
  leaveLaunchScreen();
  markStanding();
  if (toast) showSuccessToast(toast);
  finishLeaving().catch(() => toast === SIGNED_OUT && showWarningToast('本地已退出，服务端会话注销失败'));
}

async function startUserServices() {
  startUrgentServices();
  const { resumeUserServices } = await launchScope.within(loadUserServices());
  await resumeUserServices();
}

async function tryStoredSession() {
  if (!session.hasCompleteSession()) return false;
  void preload(pages.mainShell);
  let placed: Promise<unknown> | undefined;
  const place = (user: JsonObject) => {
    placed = placeSession(user);
  };
  // Without an answer it goes on with what is stored. What counts is whether the session survives the question.
  const owner = launchScope.load('owner', fetchCurrentUser, place);
  await withTimeout(owner, PATIENCE_MS).catch(() => undefined);
  await placed;
  return session.hasCompleteSession();
}

/** A login or a switch was cut short, by a reload for instance: the session tells whose account it is. */
async function placeSession(user: JsonObject) {
  const isMisplaced = session.hasCompleteSession() && accountIdOf(user) !== activeAccountId();
  if (isMisplaced) await accounts.recordLogin(user).catch(() => undefined);
}

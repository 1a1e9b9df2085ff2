import { reaction } from 'mobx';
import { appearance } from '@/core/config/appearance';
import { parseRuntimeConfig } from '@/core/config/runtime_config';
import { chooseServiceOrigin, networkMonitor } from '@/core/network';
import { accounts } from '@/core/session/accounts';
import { activeAccountId, pageLoad, watchAccount } from '@/core/session/active_account';
import { onSessionInvalid } from '@/core/session/session_events';
import { permissionExplanation } from '@/platform/permissions';
import { followHistory, preload, replaceAll } from '@/ui_kit/navigation';
import { hideToast, showToast } from '@/ui_kit/overlays/toasts';
import { deepLinks } from '../navigation/deep_links';
import { pages } from '../navigation/pages';
import { watchNetwork } from '../network_notice';
import { pushService } from '../push/push_service';
import { loadForAccount } from './account_change';
import { openFirstPage } from './first_page';
import { forceRelogin } from './force_relogin';
import { watchForNewerBuild } from './newer_build';
import { hasPrivacyConsent } from './privacy_consent';

/** Starts the app and opens its first page. */
export async function startApp() {
  appearance.loadThemeMode();
  watchForNewerBuild();
  try {
    // Loads the code of the first page while the session is read.
    void preload(activeAccountId() ? pages.mainShell : pages.login);
    await openSession();
  } catch (error) {
    console.debug(`网络配置初始化失败：${error}\n${error instanceof Error ? error.stack : ''}`);
    replaceAll(pages.startupFailure);
    return;
  }
  if (!hasPrivacyConsent()) await askForConsent();
  for (const start of SERVICES) await start();
  await openFirstPage();
}

/** Prepares the session for the first request. The start fails if this throws. */
async function openSession() {
  pageLoad.startAnew = loadForAccount;
  await accounts.migrateLegacyUserInfo();
  await accounts.placeSession();
  watchAccount();
  await accounts.saveAccountDirectory().catch(() => undefined);
  parseRuntimeConfig();
  onSessionInvalid(() => forceRelogin('登录状态已失效，请重新登录'));
  chooseServiceOrigin();
  networkMonitor.start();
}

/** Waits for the user's consent. Pushes, links and the chat start only then. */
const askForConsent = () =>
  new Promise<void>((agreed) => {
    followHistory(() => activeAccountId() ?? '');
    replaceAll(pages.privacyConsent, { onAgreed: agreed });
  });

/** Shows a toast that explains why the system is asking for a permission. */
function explainPermissions() {
  reaction(
    () => permissionExplanation.text,
    (text) => (text ? showToast(text, 'info', 60_000) : hideToast()),
  );
}

/** Services that run as long as the app, in order. */
const SERVICES: (() => unknown)[] = [
  explainPermissions,
  watchNetwork,
  () => pushService.start(),
  () => deepLinks.start(),
];

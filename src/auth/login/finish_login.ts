import { pages } from '@/app/navigation/pages';
import { session } from '@/core/session/session';
import { isSessionChange } from '@/core/session/session_scope';
import { withTimeout } from '@/core/values/tasks';
import { replaceAll } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';

const CHAT_PATIENCE_MS = 6000;

/** Leaves the login page for whoever opened it, or else for the main shell. */
export function finishLogin(scope: ScreenScope, onLoggedIn?: () => void) {
  if (!scope.isShown || !session.hasCompleteSession()) return;
  lightHaptic();
  if (onLoggedIn) onLoggedIn();
  else replaceAll(pages.mainShell);
  tellWhenChatIsAway();
}

/** The chat goes on trying by itself. Its code comes only now, for the login page can do without it. */
function tellWhenChatIsAway() {
  const login = import('@/chat_service/login/chat_login').then((m) => m.chatLogin.request());
  withTimeout(login, CHAT_PATIENCE_MS).catch(
    (error) => isSessionChange(error) || showWarningToast('登录成功，聊天服务正在自动重连'),
  );
}

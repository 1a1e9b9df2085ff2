import { pages } from '@/app/navigation/pages';
import { isSessionChange } from '@/core/session/session_scope';
import { withTimeout } from '@/core/values/tasks';
import { replaceAll } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { lightHaptic } from '@/ui_kit/theme/haptics';

const CHAT_PATIENCE_MS = 6000;

/** Calls back whoever opened the login page, or else opens the main shell. */
export function finishLogin(onLoggedIn?: () => void) {
  lightHaptic();
  if (onLoggedIn) return onLoggedIn();
  replaceAll(pages.mainShell);
  tellWhenChatIsAway();
}

/** Warns if the chat is not connected in time; it retries by itself. Its code is loaded only now. */
function tellWhenChatIsAway() {
  const login = import('@/chat_service/login/chat_login').then((m) => m.chatLogin.request());
  withTimeout(login, CHAT_PATIENCE_MS).catch(
    (error) => isSessionChange(error) || showWarningToast('登录成功，聊天服务正在自动重连'),
  );
}

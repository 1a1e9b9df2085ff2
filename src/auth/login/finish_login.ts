import { pages } from '@/app/navigation/pages';
import { isSessionChange } from '@/core/session/session_scope';
import { withTimeout } from '@/core/values/tasks';
import { replaceAll } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { lightHaptic } from '@/ui_kit/theme/haptics';

const CHAT_TIMEOUT_MS = 6000;

/** Returns to the page that asked for the login, or else opens the main shell. */
export function finishLogin(onLoggedIn?: () => void) {
  lightHaptic();
  if (onLoggedIn) return onLoggedIn();
  replaceAll(pages.mainShell);
  connectChat();
}

/** Connects the chat, and warns if that takes too long. The chat retries by itself. */
function connectChat() {
  const login = import('@/chat_service/login/chat_login').then((m) => m.chatLogin.request());
  withTimeout(login, CHAT_TIMEOUT_MS).catch(
    (error) => isSessionChange(error) || showWarningToast('登录成功，聊天服务正在自动重连'),
  );
}

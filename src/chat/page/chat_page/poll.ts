import { chatLogin } from '@/chat_service/login/chat_login';
import { lifecycle } from '@/platform/lifecycle';
import type { ScreenScope } from '@/ui_kit/screen_model';

/** Calls `ask` now and at intervals, while the app is in the foreground and the chat online. */
export function pollWhileActive(scope: ScreenScope, everyMs: number, ask: () => unknown) {
  let stop = () => {};
  const follow = (isActive: boolean) => {
    stop();
    if (!isActive) return;
    ask();
    stop = scope.timer(everyMs, ask, { repeat: true });
  };
  const isActive = () => lifecycle.state === 'resumed' && chatLogin.state === 'online';
  scope.listen(isActive, follow);
  follow(isActive());
}

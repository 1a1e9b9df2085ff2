import { chatLogin } from '@/chat/service/chat_login';
import { startChatSession } from '@/chat/service/chat_session';
import { forceRelogin } from '../start/force_relogin';

/** The services of the chat live as long as the app, from the first time that somebody is signed in. */
const SERVICES = [
  startChatSession,
  () =>
    chatLogin.start((reason) =>
      forceRelogin(
        reason === 'kickedOffline'
          ? '你的账号已在其他设备登录，当前设备已下线'
          : '登录凭据已过期且无法刷新，请重新登录',
      ),
    ),
];

let isStarted = false;

/** Logs whoever is signed in now in to the chat. */
export function openChat(): Promise<void> {
  if (!isStarted) for (const start of SERVICES) start();
  isStarted = true;
  return chatLogin.request();
}

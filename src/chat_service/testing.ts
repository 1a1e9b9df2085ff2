import { reloadFeatureSwitches } from '@/core/config/feature_switches';
import { session } from '@/core/session/session';
import { accountCache } from '@/core/storage/cache_store';
import { signIn } from '@/core/testing';
import { createChatSdk } from '@/platform/chat_sdk/chat_sdk';
import { ChatClient } from '@/platform/chat_sdk/client';
import type { Message, SendOptions } from '@/platform/chat_sdk/records';
import { sendMessage } from '@/platform/chat_sdk/testing';
import { demoPhones } from '../../sandbox/accounts';
import { accountWith } from '../../sandbox/control';
import type { Sandbox } from '../../sandbox/server';
import { sessionsIn } from '../../sandbox/sessions';
import { startChatSession } from './chat_session';
import type { ConversationTarget } from './conversations/conversation';
import { chatLogin } from './login/chat_login';
import { messageChanges } from './message_news';
import { imUserPreferences } from './preferences/im_user_preferences';
import { sendChatMessage } from './sending/message_sending';
import { outbox } from './sending/outbox';
import { unsentMessages } from './sending/unsent_messages';

const noEvents = {
  connecting() {},
  connected() {},
  connectFailed() {},
  kickedOffline() {},
  userSigExpired() {},
};

let isStarted = false;

/** For tests: signs in and waits until the chat is online. */
export async function enterChat(phone: string = demoPhones.buyer): Promise<string> {
  if (!isStarted) startChatSession();
  isStarted = true;
  // Otherwise the chat would notice the new login and end the session during the test.
  await session.discardSession();
  await signIn(phone);
  imUserPreferences.load();
  await Promise.all([reloadFeatureSwitches(), chatLogin.request()]);
  return session.imUserId!;
}

/** For tests: sends a text as the user, and resolves once it has arrived. */
export async function sendText(target: ConversationTarget, text: string) {
  const message = await sendChatMessage(target, { kind: 'text', text });
  await outbox.outcomeOf(message);
  return message;
}

/**
 * For tests: removes an unsent message from this window, as if another one had written it. The returned function stores it
 * on the device, which all windows share.
 */
export function moveToOtherWindow(id: string): () => void {
  const key = `im_unsent_${id}`;
  const kept = accountCache.read(key);
  unsentMessages.remove(id);
  messageChanges.notifyRemoved(id);
  return () => accountCache.write(key, kept);
}

/** For tests: another user with a chat client of their own. */
export async function somebodyOnline(sandbox: Sandbox, phone: string = demoPhones.provider) {
  const account = accountWith(sandbox.world, phone);
  const sdk = createChatSdk(new ChatClient());
  await sdk.init(1, noEvents);
  await sdk.login(account.imUserId, sessionsIn(sandbox.world).start(account).userSig);
  const send = async (message: Promise<{ data?: Message }>, options: SendOptions) =>
    (await sendMessage(sdk, (await message).data!, options)).data!;
  return {
    sdk,
    userId: account.imUserId,
    send,
    say: (text: string, options: SendOptions) => send(sdk.createText(text), options),
  };
}

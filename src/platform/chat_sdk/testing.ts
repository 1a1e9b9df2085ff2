import type { ChatSdk } from './chat_sdk';
import type { ChatAnswer, ChatElem, Message, SendOptions } from './records';

/** For tests: sends a message, and retries after a lost connection as the app does. */
export async function sendMessage(
  sdk: ChatSdk,
  message: Message,
  options: SendOptions,
): Promise<ChatAnswer<Message>> {
  const answer = await sdk.send(message, options);
  if (answer.code !== 20004) return answer;
  await new Promise<void>((reconnected) => {
    const stop = sdk.listen({ reconnected: () => reconnected(stop()) });
  });
  return sendMessage(sdk, message, options);
}

/** For tests: a message from another user, as the gateway sends it. */
export const sentMessage = (content: ChatElem, head: Partial<Message> = {}) =>
  ({
    msgId: 'm1',
    conversationId: 'c2c_peer',
    userId: 'peer',
    groupId: '',
    sender: 'peer',
    nickname: '小夏',
    friendRemark: '',
    nameCard: '',
    faceUrl: '',
    seq: '7',
    random: 1,
    serverTime: 1000,
    clientTime: 900,
    status: 2,
    uiStatus: 2,
    isSelf: false,
    localCustomData: '',
    cloudCustomData: '',
    revokerId: '',
    revokerName: '',
    atUserIds: [],
    progress: 100,
    ...content,
    ...head,
  }) as Message;

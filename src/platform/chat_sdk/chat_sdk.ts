import { ChatClient, type ChatListener } from './client';
import { conversationCalls } from './conversation_calls';
import { groupCalls } from './group_calls';
import { messageCalls } from './message_calls';
import { newMessageCalls } from './new_messages';
import { peopleCalls } from './people_calls';
import type { ChatAnswer, LoginEvents } from './records';

export type ChatSdk = ReturnType<typeof createChatSdk>;

/**
 * The calls of the chat service. Each resolves to a `ChatAnswer`, whose code the caller checks. Tests create several
 * clients side by side.
 */
export function createChatSdk(client = new ChatClient()) {
  return {
    async init(appId: number, on: LoginEvents): Promise<ChatAnswer<boolean>> {
      if (appId <= 0) return { code: 6017, desc: 'No application', data: false };
      client.start(on);
      return { code: 0, desc: '', data: true };
    },

    async login(userId: string, userSig: string): Promise<ChatAnswer> {
      const answer = await client.enter(userId, userSig);
      if (answer.code) return answer;
      client.tell(['syncStarted']);
      client.tell(['syncFinished']);
      return answer;
    },

    async logout(): Promise<ChatAnswer> {
      client.leave();
      return { code: 0, desc: '' };
    },

    async release(): Promise<ChatAnswer> {
      client.stop();
      return { code: 0, desc: '' };
    },

    /** Subscribes to the events that the object has a function for. Returns an unsubscribe function. */
    listen: (listener: ChatListener) => client.listen(listener),

    ...newMessageCalls(client),
    ...messageCalls(client),
    ...conversationCalls(client),
    ...peopleCalls(client),
    ...groupCalls(client),
  };
}

export const chatSdk = createChatSdk();

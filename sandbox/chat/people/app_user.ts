import type { ChatAnswer, ChatEvent } from '../../../src/platform/chat_sdk/records';
import { accountWith } from '../../control';
import type { Sandbox } from '../../server';
import { sessionsIn } from '../../sessions';
import { parseWireJson } from '../../wire_json';
import { answer } from '../answers';
import { gatewayIn } from '../gateway';

/** For tests: a user who calls the backend and the chat service and records the events received. */
export function appUser({ world }: Pick<Sandbox, 'world'>, phone: string) {
  const account = accountWith(world, phone);
  const session = sessionsIn(world).start(account);
  const heard: ChatEvent[] = [];
  const line = {
    session,
    device: 'iPhone',
    send: (frame: object) => void ('events' in frame && heard.push(...(frame.events as ChatEvent[]))),
    end: () => {},
  };
  gatewayIn(world).open(line, 'login', undefined);

  return {
    account,
    id: account.imUserId,
    heard,
    hangUp: () => gatewayIn(world).close(line),

    /** `fields` are sent as query or body. Returns the whole response. */
    async ask(route: string, fields: Record<string, unknown> = {}) {
      const [method = '', path = ''] = route.split(' ');
      const query = method === 'GET' ? `?${new URLSearchParams(fields as Record<string, string>)}` : '';
      const response = await fetch(`${world.origin}${path}${query}`, {
        method,
        headers: { Authorization: `Bearer ${session.accessToken}` },
        body: method === 'GET' ? undefined : JSON.stringify(fields),
      });
      // biome-ignore lint/suspicious/noExplicitAny: The tests check the shape.
      return parseWireJson(await response.text()) as any;
    },

    // biome-ignore lint/suspicious/noExplicitAny: The tests check the shape.
    chat(call: string, args: Record<string, unknown> = {}): ChatAnswer<any> {
      return answer(world, account, { id: world.newId(), call, args });
    },
  };
}

export type AppUser = ReturnType<typeof appUser>;

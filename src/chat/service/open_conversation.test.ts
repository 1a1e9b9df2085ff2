import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../sandbox/server';
import { createChatMessage, sendChatMessage } from './message_sending';
import { OpenConversationState } from './open_conversation';
import { enterChat, somebodyOnline } from './testing';

let sandbox: Sandbox;
let me: string;
let friend: Awaited<ReturnType<typeof somebodyOnline>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
  friend = await somebodyOnline(sandbox);
  me = await enterChat();
});
afterAll(() => sandbox.stop());

async function openChat() {
  const scope = new ScreenScope();
  const chat = new OpenConversationState(scope, { type: 'c2c', targetId: friend.userId });
  await chat.load();
  return { chat, scope, texts: () => chat.messages.map(({ text }) => text) };
}

test('two people talk', async () => {
  const { chat, texts } = await openChat();
  const hello = await createChatMessage(chat.target, { kind: 'text', text: '你好' });
  expect(chat.messages.at(-1)).toMatchObject({ text: '你好', status: 'sending', isSelf: true });
  await sendChatMessage(hello);
  expect(chat.messages.at(-1)).toMatchObject({ id: hello.id, status: 'sent' });
  await friend.say('来一局吗', { userId: me });
  await vi.waitFor(() => expect(texts().slice(-2)).toEqual(['你好', '来一局吗']));
});

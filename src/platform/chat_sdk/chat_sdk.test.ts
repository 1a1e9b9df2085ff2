import { afterEach, beforeEach, expect, test } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { sessionsIn } from '../../../sandbox/sessions';
import { createChatSdk } from './chat_sdk';
import { ChatClient } from './client';
import type { ChatEvent, Message } from './records';

let sandbox: Sandbox;
beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
});
afterEach(() => sandbox.stop());

const quiet = {
  connecting() {},
  connected() {},
  connectFailed() {},
  kickedOffline() {},
  userSigExpired() {},
};

async function clientOf(phone: string) {
  const account = accountWith(sandbox.world, phone);
  const session = sessionsIn(sandbox.world).start(account);
  const sdk = createChatSdk(new ChatClient());
  await sdk.init(1, quiet);
  expect(await sdk.login(account.imUserId, session.userSig)).toMatchObject({ code: 0 });
  const heard: ChatEvent[] = [];
  sdk.listen({ newMessage: (message) => heard.push(['newMessage', message]) });
  return { sdk, userId: account.imUserId, heard };
}

test('says hello', async () => {
  const buyer = await clientOf(demoPhones.buyer);
  const provider = await clientOf(demoPhones.provider);
  const { data: made } = await buyer.sdk.createText('你好');
  const { code, data: sent } = await buyer.sdk.send(made as Message, { userId: provider.userId });
  expect(code).toBe(0);
  expect(sent).toMatchObject({ msgId: made!.msgId, status: 2, isSelf: true });
  await expect.poll(() => provider.heard.length).toBe(1);
  const { data } = await provider.sdk.history({ userId: buyer.userId, from: 'cloudOlder', count: 20 });
  expect(data!.messages).toHaveLength(1);
  expect((await provider.sdk.conversations('0')).data!.list[0]).toMatchObject({ unreadCount: 1 });
});

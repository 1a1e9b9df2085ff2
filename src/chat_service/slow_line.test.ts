import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { parseRuntimeConfig } from '@/core/config/runtime_config';
import { chooseServiceOrigin } from '@/core/network';
import { connectSandbox } from '@/core/testing';
import { openSlowLine } from '@/platform/chat_sdk/testing';
import { demoPhones } from '../../sandbox/accounts';
import { accountWith } from '../../sandbox/control';
import type { Sandbox } from '../../sandbox/server';
import { conversationStore } from './conversations/conversation_store';
import { enterChat, sendText } from './testing';

let sandbox: Sandbox;
let line: Awaited<ReturnType<typeof openSlowLine>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
  // The first login also loads code, which would count as time on the line.
  await enterChat(demoPhones.buyer);
  line = await openSlowLine(sandbox.port, { roundTrip: 2000, kilobitsPerSecond: 128 });
  const baseUrls = [`http://127.0.0.1:${line.port}`];
  parseRuntimeConfig(JSON.stringify({ ...sandbox.runtimeConfig, baseUrls }));
  chooseServiceOrigin();
});
afterAll(async () => {
  line.close();
  await sandbox.stop();
});

test('a user with 100 chats signs in, sees the list and sends a message within 20 s', async () => {
  const start = performance.now();
  await enterChat(demoPhones.provider);
  const { imUserId: targetId } = accountWith(sandbox.world, demoPhones.buyer);
  await Promise.all([
    vi.waitUntil(() => conversationStore.conversations.length > 20, { timeout: 10_000 }),
    sendText({ type: 'c2c', targetId }, '在吗'),
  ]);
  const chat = conversationStore.conversationById(`c2c_${targetId}`);
  expect(chat).toMatchObject({ preview: '在吗', lastStatus: 'sent' });
  expect(performance.now() - start).toBeLessThan(20_000);
}, 30_000);

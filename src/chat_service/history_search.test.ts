import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox } from '@/core/testing';
import type { Sandbox } from '../../sandbox/server';
import { searchChatHistory } from './history_search';
import { createAndSend } from './sending/message_sending';
import { enterChat, somebodyOnline } from './testing';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat();
});
afterAll(() => sandbox.stop());

test('finds what messages say, each once, page after page', async () => {
  const { userId } = await somebodyOnline(sandbox);
  const target = { type: 'c2c', targetId: userId } as const;
  for (let count = 0; count < 35; count++) {
    await createAndSend(target, { kind: 'text', text: `[e:游戏]Ranked  Match ${count}` });
  }
  const search = (keyword: string, cursor?: string) => searchChatHistory(`c2c_${userId}`, keyword, cursor);
  const first = await search('ranked');
  expect(first).toMatchObject({ total: 35, nextCursor: expect.stringMatching(/^1\|/) });
  const second = await search('ranked', first.nextCursor);
  expect(second.nextCursor).toBeUndefined();
  expect(new Set([...first.hits, ...second.hits].map(({ id }) => id)).size).toBe(35);
  expect((await search('游戏')).hits).toEqual([]);
  expect(await search('  ')).toEqual({ hits: [], total: 0 });
});

import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { enterChat, somebodyOnline } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../../sandbox/server';
import { HistorySearchScreen } from './history_search_screen';

let sandbox: Sandbox;
const scope = new ScreenScope();
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => {
  scope.close();
  return sandbox.stop();
});

test('messages are found page by page, and clearing the search clears the results', async () => {
  const friend = await somebodyOnline(sandbox);
  const me = await enterChat();
  for (let count = 1; count <= 35; count++) await friend.say(`青龙 ${count}`, { userId: me });
  const screen = new HistorySearchScreen(scope, `c2c_${friend.userId}`);
  screen.search('qing', true);
  screen.search('青龙', true);
  screen.search('青龙', false);
  await vi.waitFor(() => expect(screen.list.rows).toHaveLength(30));
  expect(screen).toMatchObject({ total: 35, list: { hasMore: true } });
  await screen.list.loadMore();
  expect(screen.list.rows.map(({ text }) => text)).toEqual(
    Array.from({ length: 35 }, (_, index) => `青龙 ${35 - index}`),
  );
  expect(screen.list.hasMore).toBe(false);

  // The answer to the former search is late.
  const { searchMessages } = chatSdk;
  let answer = () => {};
  vi.spyOn(chatSdk, 'searchMessages').mockImplementationOnce(async (...search) => {
    const page = await searchMessages(...search);
    await new Promise<void>((resolve) => (answer = resolve));
    return page;
  });
  const former = screen.list.refresh();
  screen.search('青龙 35', false);
  await vi.waitFor(() => expect(screen).toMatchObject({ total: 1, list: { rows: [{ text: '青龙 35' }] } }));
  answer();
  await former;
  expect(screen.total).toBe(1);

  void screen.list.refresh();
  screen.search('', false);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(screen.list.rows).toEqual([]);
});

import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../../sandbox/server';
import { SendTargetScreen } from './send_target_screen';

let sandbox: Sandbox;
const scope = new ScreenScope();
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat();
  await conversationStore.reload();
});
afterAll(() => {
  scope.close();
  return sandbox.stop();
});

test('all chats except the current one are offered, and groups are found by the names of their members', async () => {
  const named = (name: string) => conversationStore.conversations.find((chat) => chat.name === name)!;
  const here = named('周末开黑小队');
  const screen = new SendTargetScreen(scope, here.id);
  const names = () => screen.rows.map(({ name }) => name);
  expect(names()).toContain('南枝的小院');
  screen.search('南枝');
  expect(names()).toEqual(expect.arrayContaining(['南枝', '南枝的小院']));
  expect(names()).not.toContain('可乐');

  screen.selectTab('groups');
  expect(screen.words).toBe('');
  screen.search('林小夏');
  await vi.waitFor(() => expect(screen.rows.length).toBeGreaterThan(0));
  expect(screen.membersNamedIn(screen.rows[0]!)).toContain('林小夏');
  expect(screen.rows).not.toContainEqual(expect.objectContaining({ id: here.id }));

  screen.selectTab('mutual');
  await vi.waitFor(() => expect(names()).toContain('南枝'));
  expect(screen.rows.find(({ name }) => name === '南枝')!.id).toBe(named('南枝').id);
});

test('rows stay in place while the picker is open, and a failed search is retried instead of showing no results', async () => {
  const screen = new SendTargetScreen(scope, undefined);
  const ids = () => screen.rows.map(({ id }) => id);
  const before = ids();
  const last = before.at(-1)!;
  conversationStore.update(last, { lastTime: new Date() });
  expect(conversationStore.conversations.findIndex(({ id }) => id === last)).toBeLessThan(before.length - 1);
  expect(ids()).toEqual(before);

  screen.selectTab('groups');
  sandbox.control.refuse({ path: '/chat/joinedGroups', code: 10002, times: 1 });
  screen.search('林小夏');
  expect([screen.rows, screen.isLoading]).toEqual([[], true]);
  await vi.waitFor(() => expect(screen.failure).toBeDefined());
  await vi.waitFor(() => expect(screen.rows.length).toBeGreaterThan(0));
});

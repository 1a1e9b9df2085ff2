import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { ScreenScope } from '@/ui_kit/screen_model';
import { post } from '../../../sandbox/chat/posts';
import type { Sandbox } from '../../../sandbox/server';
import { ConversationListScreen } from './conversation_list_screen';
import { messageFilterOrder } from './message_filter_order';

let sandbox: Sandbox;
let me: string;
let screen: ConversationListScreen;
beforeAll(async () => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, 16));
  sandbox = await connectSandbox();
  me = await enterChat();
  // More than a page of chats, all read but the oldest.
  for (let guest = 0; guest < 150; guest++) hear(`guest${guest}`, guest > 0);
  await conversationStore.reload();
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await sandbox.stop();
});
beforeEach(() => {
  screen = new ConversationListScreen(new ScreenScope());
  screen.load();
  return () => screen.scope.close();
});

const hear = (name: string, excludedFromUnread = false) =>
  post(sandbox.world, {
    from: { imUserId: name, nickname: `小${name}`, avatar: '' },
    userId: me,
    content: { elemType: 1, elem: { text: '在吗' } },
    excludedFromUnread,
  });
const firstOf = (rows: ConversationListScreen['rows']) => rows.find(({ isPinned }) => !isPinned)?.id;

test('no chat changes its place while the list moves', async () => {
  const before = screen.rows;
  screen.scrolls();
  sandbox.control.moveClock({ ms: 2000 });
  hear('guest7', true);
  await vi.waitUntil(() => {
    screen.scrolls();
    return firstOf(screen.conversations) === 'c2c_guest7';
  });
  expect(screen.rows).toEqual(before);
  await vi.waitUntil(() => firstOf(screen.rows) === 'c2c_guest7');
});

test('the jump goes from one unread chat to the next, also to those of further pages, and begins anew', async () => {
  const unread = async () => (await screen.nextUnread())?.id;
  const visited = [await unread()];
  while (visited.length < 30 && visited.at(-1) !== undefined) {
    const next = await unread();
    if (next === visited[0]) break;
    visited.push(next);
  }
  const all = conversationStore.conversations.filter(({ unreadCount }) => unreadCount);
  expect(visited).toContain('c2c_guest0');
  expect(new Set(visited)).toEqual(new Set(all.map(({ id }) => id)));
});

test('a filter looks for its chats on, also while the list still loads or fails', async () => {
  const groups = conversationStore.conversations.filter(({ type }) => type === 'group');
  expect(groups.length).toBeGreaterThan(0);
  conversationStore.conversations = [];
  sandbox.control.refuse({ path: '/chat/conversations' });
  void conversationStore.reload();
  screen.select('group');
  expect(screen.isWaiting).toBe(true);
  await vi.waitUntil(() => !screen.isWaiting);
  expect(screen.rows.length).toBeGreaterThan(0);
});

test('a filter that the user no longer wants to see gives way to all chats', () => {
  screen.select('group');
  expect(screen.rows.every(({ type }) => type === 'group')).toBe(true);
  messageFilterOrder.setMessageGroupVisible('group', false);
  expect(screen.filter).toBe('all');
});

import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { chatService } from '@/chat_service/chat_service';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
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
  // More than one page of chats. Only the oldest is unread.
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

test('no chat changes its place while the list scrolls', async () => {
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

test('the jump visits every unread chat, also those on later pages, and then starts again', async () => {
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

test('a filter keeps loading until it finds chats, also after a failed load', async () => {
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

test.each(['清空', '删除'])('%s keeps a message that arrives during the question', async (label) => {
  hear('dora');
  const chat = () => conversationStore.conversationById('c2c_dora');
  await vi.waitUntil(() => chat()?.unreadCount === 1);
  const action = screen.actions.swipeActions(chat()!, 'all').find((offered) => offered.label === label)!;
  const done = action.onTap();
  await vi.waitUntil(() => stack.top);
  hear('dora');
  await vi.waitUntil(() => chat()?.unreadCount === 2);
  stack.top!.close(true);
  await done;
  await vi.waitFor(() => expect(chat()).toMatchObject({ unreadCount: 1, preview: '在吗' }));
  conversationStore.markReadLocally('c2c_dora');
  await chatService.markRead(chat()!);
});

test('hiding the selected filter selects all chats', () => {
  screen.select('group');
  expect(screen.rows.every(({ type }) => type === 'group')).toBe(true);
  messageFilterOrder.setMessageGroupVisible('group', false);
  expect(screen.filter).toBe('all');
});

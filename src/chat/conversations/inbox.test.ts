import { afterAll, beforeAll, expect, test } from 'vitest';
import { type ChatConversation, placeholderConversation } from '@/chat_service/conversations/conversation';
import { setActiveAccount } from '@/core/session/active_account';
import { session } from '@/core/session/session';
import { accountCache } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import type { Sandbox } from '../../../sandbox/server';
import { type ConversationInboxFilter, filterInboxConversations, pickNextUnreadConversation } from './inbox';
import { messageFilterOrder } from './message_filter_order';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

const chat = (id: string, changes: Partial<ChatConversation> = {}) => {
  const [type, targetId] = id.split('_') as ['c2c' | 'group', string];
  return { ...placeholderConversation({ type, targetId }), ...changes };
};

test("each filter shows its chats, without the user's own and the platform’s notices", () => {
  const all = [chat('c2c_anna', { isPinned: true }), chat('c2c_me'), chat('c2c_notices'), chat('group_me')];
  const viewer = {
    hiddenIds: ['me', 'notices'],
    closeFriends: [
      { imUserId: 'ben', nickname: '小本' },
      { imUserId: 'anna', nickname: '安娜' },
    ],
  };
  const shown = (filter: ConversationInboxFilter) =>
    filterInboxConversations(all, filter, viewer).map(({ id }) => id);
  expect(shown('all')).toEqual(['c2c_anna', 'group_me']);
  expect(shown('pinned')).toEqual(['c2c_anna']);
  expect(shown('group')).toEqual(['group_me']);
  expect(shown('specialCare')).toEqual(['c2c_ben', 'c2c_anna']);
  expect(filterInboxConversations(all, 'specialCare', viewer)[0]).toMatchObject({
    name: '小本',
    preview: '开始聊天',
  });
});

test('the next unread chat follows the last one and wraps around', () => {
  const unread = { unreadCount: 1 };
  const all = [chat('c2c_a', unread), chat('c2c_b'), chat('c2c_c', unread)];
  const next = (last?: string) => pickNextUnreadConversation(all, last)?.id;
  expect([next(), next('c2c_a'), next('c2c_c'), next('c2c_b')]).toEqual(['c2c_a', 'c2c_c', 'c2c_a', 'c2c_a']);
  expect(pickNextUnreadConversation([chat('c2c_b')], undefined)).toBeUndefined();
});

test('the order of the filters starts with all chats and is stored per account', async () => {
  accountCache.write('message_filter_order_v1', ['group', 'pinned', 'group', 'none', 'all']);
  expect(messageFilterOrder.visible).toEqual(['all', 'group', 'pinned']);
  messageFilterOrder.setMessageGroupVisible('specialCare', true);
  messageFilterOrder.moveMessageGroup('specialCare', -5);
  messageFilterOrder.moveMessageGroup('group', 9);
  messageFilterOrder.setMessageGroupVisible('all', false);
  expect(messageFilterOrder.visible).toEqual(['all', 'specialCare', 'pinned', 'group']);
  messageFilterOrder.setMessageGroupVisible('pinned', false);
  expect(accountCache.read('message_filter_order_v1')).toEqual(['all', 'specialCare', 'group']);
  await session.discardSession();
  setActiveAccount('another');
  expect(messageFilterOrder.visible).toEqual(['all', 'pinned', 'group', 'specialCare']);
});

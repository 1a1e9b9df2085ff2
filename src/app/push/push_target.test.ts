import { expect, test } from 'vitest';
import { readPushTarget } from './push_target';

test.each([
  ['a conversation by its id', { conversationID: 'group_hall-1' }, 'group_hall-1'],
  ['a person', { userID: '1843920175523840001' }, 'c2c_1843920175523840001'],
  ['a group under the other spelling', { groupId: 'g:1' }, 'group_g:1'],
  [
    'what the maker wrapped before what it added',
    { conversationID: 'group_a', px: { userId: 'b' } },
    'c2c_b',
  ],
  ['no place when both are named', { userID: 'a', groupID: 'b' }, undefined],
  ['no place for an id that is none', { userID: '../a' }, undefined],
  ['the notices of the platform', { schema: 'orvendi.biz.notice.v1', userID: 'a' }, 'platform_notices'],
])('a tapped notification leads to %s', (_, payload, target) => {
  expect(readPushTarget({ payload: JSON.stringify(payload), userId: '', groupId: '' })).toBe(target);
});

test('ids next to the payload take precedence, and an invalid or too large payload is ignored', () => {
  const payload = '{"userID":1843920175523840001}';
  expect(readPushTarget({ payload, userId: '', groupId: 'g' })).toBe('group_g');
  expect(readPushTarget({ payload, userId: '', groupId: '' })).toBe('c2c_1843920175523840001');
  expect(readPushTarget({ payload: '{', userId: 'u', groupId: '' })).toBe('c2c_u');
  const endless = JSON.stringify({ userID: 'a', text: 'x'.repeat(16_384) });
  expect(readPushTarget({ payload: endless, userId: '', groupId: '' })).toBeUndefined();
});

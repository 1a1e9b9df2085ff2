import { expect, test } from 'vitest';
import { notifySessionCleared } from '@/core/session/session_events';
import { stack } from '@/ui_kit/navigation/stack';
import { deepLinks, parseAppLink } from './deep_links';

test.each([
  ['https://tavrel.example/i?type=group&groupNo=%20A12%20', { type: 'group', groupNo: 'A12' }],
  ['tavrel://login?type=login&sid=s-1', { type: 'login', code: 's-1' }],
  ['?type=login&sid=s-2', { type: 'login', code: 's-2' }],
  [`tavrel://x?type=group&groupNo=${'1'.repeat(33)}`, undefined],
  ['tavrel://x?type=group&groupNo=1/2', undefined],
  ['tavrel://x?type=login&sid=%20', undefined],
  ['tavrel://x?type=pay&sid=1', undefined],
  ['no link', undefined],
])('reads %s', (text, link) => {
  expect(parseAppLink(text)).toEqual(link);
});

test('a link waits until the user has signed in, and only the newest opens', async () => {
  const receive = (groupNo: string) =>
    globalThis.callApp('kelvaro/app_links', 'onLink', `tavrel://g?type=group&groupNo=${groupNo}`);
  const opened = () => stack.open.map(({ params }) => params);
  deepLinks.start();
  await receive('1');
  await receive('2');
  await globalThis.callApp('kelvaro/app_links', 'onLink', 'tavrel://nothing');
  expect(opened()).toEqual([]);
  deepLinks.markReady();
  expect(opened()).toEqual([{ groupNo: '2' }]);
  await receive('2');
  expect(opened()).toHaveLength(1);

  await notifySessionCleared();
  await receive('3');
  expect(opened()).toHaveLength(1);
  deepLinks.markReady();
  expect(opened()).toHaveLength(2);
});

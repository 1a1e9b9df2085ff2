import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { preferences } from '@/platform/storage';
import { notifySessionCleared } from '../session/session_events';
import { accountCache, accountCacheOf, globalCache } from './cache_store';

beforeEach(async () => {
  localStorage.clear();
  await notifySessionCleared();
});

test('a value is stored under its trimmed key until its lifetime ends', () => {
  globalCache.write(' list.v1 ', [1, 2]);
  expect(JSON.parse(preferences.read('kelvaro.cache.global.list.v1')!)).toEqual({
    value: [1, 2],
    expiresAt: null,
  });
  expect(globalCache.read('list.v1')).toEqual([1, 2]);

  globalCache.write('short', 'x', 0);
  expect(globalCache.read('short')).toBeUndefined();
  expect(preferences.read('kelvaro.cache.global.short')).toBeUndefined();
  expect(() => globalCache.read(' ')).toThrow('不能为空');
});

test.each([
  ['not json', undefined, undefined],
  ['[1]', undefined, '[1]'],
  ['{"value":"a"}', 'a', '{"value":"a"}'],
  ['{"value":"a","expiresAt":"soon"}', 'a', '{"value":"a","expiresAt":"soon"}'],
  ['{"value":"a","expiresAt":"1000"}', undefined, undefined],
])('stored text %s', (text, value, left) => {
  const key = `stored ${text}`;
  preferences.write(`kelvaro.cache.global.${key}`, text);
  expect(globalCache.read(key)).toBe(value);
  expect(preferences.read(`kelvaro.cache.global.${key}`)).toBe(left);
});

test('each account has its own values', async () => {
  expect(() => accountCache.read('drafts')).toThrow('当前没有活跃账号');
  preferences.write('kelvaro.account.active', ' 7 ');
  accountCache.write('drafts', 'mine');
  accountCacheOf('8').write('drafts', 'theirs');
  expect(accountCache.readText('drafts')).toBe('mine');
  expect(() => accountCache.write('a.b', 1)).toThrow('不能包含点号');

  preferences.write('kelvaro.cache.account.7.drafts', '{"value":"changed"}');
  expect(accountCache.read('drafts')).toBe('mine');
  await notifySessionCleared();
  expect(accountCache.read('drafts')).toBe('changed');
  preferences.write('kelvaro.account.active', '8');
  expect(accountCache.read('drafts')).toBe('theirs');
});

test('a full device drops cached lists for other values, but not for new lists', () => {
  const { setItem } = localStorage;
  onTestFinished(() => void Object.assign(localStorage, { setItem }));
  localStorage.setItem = (key, text) => {
    const texts = preferences.keys().map((other) => (other === key ? '' : preferences.read(other)));
    if (texts.join('').length + text.length > 400) throw new DOMException('full', 'QuotaExceededError');
    setItem(key, text);
  };
  globalCache.write('draft', 'a'.repeat(100));
  globalCache.keep('list', 'b'.repeat(100), undefined, true);
  globalCache.write('choice', 'c'.repeat(100));
  expect(['draft', 'list', 'choice'].map((key) => globalCache.read(key) !== undefined)).toEqual([
    true,
    false,
    true,
  ]);
  expect(() => globalCache.write('choice', 'd'.repeat(300))).toThrow('无法保存到本机');
  expect(globalCache.readText('choice')).toMatch(/^c+$/);
});

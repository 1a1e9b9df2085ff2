import { expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { containsForbiddenWord, ForbiddenWordStore } from './forbidden_words';

test('the list is requested once in ten minutes, and is cached for the next start', async () => {
  const sandbox = await connectSandbox();
  await signIn();
  const store = new ForbiddenWordStore();
  expect(containsForbiddenWord(store, '加微信聊')).toBe(false);
  await Promise.all([store.refresh(), store.refresh()]);
  await sandbox.stop();
  await store.refresh();
  expect(containsForbiddenWord(store, '加微信聊')).toBe(true);

  const next = new ForbiddenWordStore();
  await next.refresh();
  expect(next).toMatchObject({ version: store.version, words: store.words });
});

test.each([
  ['加我ｖｘ：ａｂｃ', true],
  ['加 我 V-X', true],
  ['加我v[e:smile]x', true],
  ['加我为好友', false],
  ['？！ …', false],
])('%j contains a forbidden word: %s', (text, isFound) => {
  expect(containsForbiddenWord({ words: ['加我vx'] }, text)).toBe(isFound);
});

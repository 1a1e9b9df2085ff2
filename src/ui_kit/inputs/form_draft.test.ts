import { afterEach, beforeEach, expect, test } from 'vitest';
import { setActiveAccount } from '@/core/session/active_account';
import { FormDraft } from './form_draft';

beforeEach(() => setActiveAccount('1'));
afterEach(() => setActiveAccount(undefined));

const open = (start = { text: '已保存', count: 1, picture: { id: '7', url: 'a?sign=1' } }) =>
  new FormDraft('test', start);

test('keeps what was changed, while all else follows what is saved', () => {
  open().change({ text: '写到一半' });
  const again = open({ text: '已保存', count: 2, picture: { id: '7', url: 'a?sign=2' } });
  expect(again).toMatchObject({
    values: { text: '写到一半', count: 2 },
    isRestored: true,
    isOutdated: false,
  });
  expect(open({ ...again.values, text: '别处改过' }).isOutdated).toBe(true);
  // It has arrived, although nobody heard of it.
  expect(open({ ...again.values }).isRestored).toBe(false);

  again.follow({ ...again.values, text: '已保存', count: 3 });
  expect(again).toMatchObject({
    values: { text: '写到一半', count: 3 },
    isRestored: true,
    isOutdated: false,
  });
  again.change({ text: '已保存' });
  expect(open().isRestored).toBe(false);
});

test('belongs to who wrote it, also when he is no longer the one who is signed in', () => {
  const own = open();
  setActiveAccount('2');
  own.change({ text: '我的话' });
  expect(open().isRestored).toBe(false);
  setActiveAccount('1');
  expect(open().values.text).toBe('我的话');
  own.forget();
  expect([own.values.text, open().values.text]).toEqual(['我的话', '已保存']);
});

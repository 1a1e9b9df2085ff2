/*
 * Exercises form drafts through `openDraft`, from typing to sending, including what survives on
 * the device. Each test runs under account 1, since a draft belongs to the active account.
 * `restart` empties the shared list of open drafts, so the next `openDraft` builds a new one from
 * the stored changes and the given saved values. A `ScreenScope` plays the part of a page, and
 * closing it triggers the cleanup that `send` or `reset` postponed.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setActiveAccount } from '@/core/session/active_account';
import { notifySessionCleared } from '@/core/session/session_events';
import { isDropped } from '../files/kept_files';
import { toasts } from '../overlays/toasts';
import { ScreenScope } from '../screen_model';
import { openDraft } from './form_draft';

beforeEach(() => setActiveAccount('1'));
afterEach(() => {
  setActiveAccount(undefined);
  return restart();
});

/** After this, drafts are read from the device again. */
const restart = notifySessionCleared;

const saved = { text: '已保存', count: 1, files: [{ ossId: '7', url: 'a?sign=1' }] };
const open = (start = saved) => openDraft('test', start);

test('changed values survive a restart, and unchanged ones follow the saved state', async () => {
  open().change({ text: '写到一半' });
  await restart();
  // Only the changed `text` was stored, so `count` and `files` come from the newer saved state.
  const draft = open({ ...saved, count: 2, files: [{ ossId: '7', url: 'a?sign=2' }] });
  expect(draft).toMatchObject({
    values: { text: '写到一半', count: 2, files: [{ url: 'a?sign=2' }] },
    isRestored: true,
    isOutdated: false,
  });
  draft.follow({ ...saved, text: '别处改过' });
  expect(draft).toMatchObject({ values: { text: '写到一半' }, isOutdated: true });
  // The change was saved, although its answer was lost.
  draft.follow({ ...saved, text: '写到一半' });
  expect(draft).toMatchObject({ isRestored: false, isOutdated: false });
});

test("files added or removed elsewhere are merged with the user's changes", () => {
  const file = (ossId: string) => ({ ossId, url: '' });
  const draft = open({ ...saved, files: ['1', '2', '3'].map(file) });
  draft.change({ files: ['1', '3', '4'].map(file) });
  // Against the old list, 3 was removed and 5 added elsewhere, while the user removed 2 and added
  // 4. Both sets of changes apply, leaving 1 and 4, then 5.
  draft.follow({ ...saved, files: ['1', '2', '5'].map(file) });
  expect(draft.values.files.map(({ ossId }) => ossId)).toEqual(['1', '4', '5']);
  expect(draft.isOutdated).toBe(false);
});

test('all forms share the draft, and submitting removes exactly what was sent', async () => {
  const empty = { text: '', game: 0, files: [] as object[] };
  const draft = openDraft('new', empty);
  const [sent, later] = [{ localId: 'a' }, { localId: 'b' }];
  draft.change({ text: '第一句', game: 1, files: [sent] });
  let arrive = () => {};
  const sending = draft.send(() => new Promise<void>((resolve) => (arrive = resolve)), { done: '已发送' });
  const other = openDraft('new', empty);
  // `other` is the same object as `draft`, so its `send` returns at once without posting.
  expect([other.isSending, await other.send(async () => {})]).toEqual([true, undefined]);
  other.change({ text: '第一句，第二句', files: [sent, later] });
  arrive();
  expect(await sending).toBeDefined();
  expect(toasts.current?.text).toBe('已发送');
  // The sent text is cut from the front and the sent file removed. The choice `game` stays at 1,
  // because more content was written meanwhile.
  expect(other.values).toEqual({ text: '，第二句', game: 1, files: [later] });
  await restart();
  expect(openDraft('new', empty).values.text).toBe('，第二句');
});

test('a failure is reported and keeps the draft; a closing page still shows what was sent', async () => {
  const scope = new ScreenScope();
  const draft = openDraft('new', { text: '' });
  draft.change({ text: '内容' });
  expect(await draft.send(() => Promise.reject(new Error('含有敏感词')))).toBeUndefined();
  expect([toasts.current?.text, draft.values.text]).toEqual(['含有敏感词', '内容']);
  // Settling waits for the page to close, so until then the draft shows the sent text and refuses
  // another submit.
  await draft.send(async () => {}, { closing: scope });
  expect(draft).toMatchObject({ values: { text: '内容' }, isSending: true });
  scope.close();
  expect(draft).toMatchObject({ values: { text: '' }, isSending: false });
});

test('a discarded draft is gone once its page has closed, unless the user has changed it again', async () => {
  const files = [{ localId: 'a' }];
  const draft = openDraft('new', { text: '', files: [] as object[] });
  for (const [later, left] of [
    ['第一单', ''],
    ['第一单，改过', '第一单，改过'],
  ] as const) {
    const scope = new ScreenScope();
    draft.change({ text: '第一单', files });
    draft.reset(scope);
    // The same text leaves the changes equal to the discarded ones, so closing clears them; a
    // different text makes them a new draft that stays.
    draft.change({ text: later });
    expect([draft.values.text, isDropped('a')]).toEqual([later, true]);
    scope.close();
    expect(draft.values.text).toBe(left);
  }
  await restart();
  expect(openDraft('new', { text: '' }).values.text).toBe('第一单，改过');
});

test('an answer is kept whatever the name of its field', async () => {
  const none = { answers: {} as Record<string, string> };
  const answers = { name: '王小明', videoUrl: 'https://a.b/1' };
  // `answers` is stored as one value; its inner names are not checked against the empty saved
  // record.
  openDraft('badge', none).change({ answers });
  await restart();
  expect(openDraft('badge', none).values).toEqual({ answers });
});

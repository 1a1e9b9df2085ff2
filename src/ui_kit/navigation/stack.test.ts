import { beforeEach, expect, test } from 'vitest';
import { back, type PageView, page, push, pushWhenReady, replaceAll, stay } from '.';
import { stack } from './stack';

const blank = (): PageView => () => null;
const [home, form, other, result] = [page(blank), page(blank), page(blank), page(blank)];
const dialog = page(blank, 'dialog');
const openPages = () => stack.open.map((layer) => layer.page);

beforeEach(() => replaceAll(home));

test('a page replaces itself, even below another one, but not after it has closed', () => {
  void push(form);
  const layer = stack.top!;
  void push(other);
  layer.replace(result);
  expect(openPages()).toEqual([home, result, other]);

  back();
  const leaving = stack.top!;
  back();
  leaving.replace(form);
  expect(openPages()).toEqual([home]);
});

test('a page opens below a question that must be answered, and below the layers opened from there', () => {
  void push(dialog);
  stack.top!.backHandler = stay;
  void push(dialog);
  void push(form);
  expect(openPages()).toEqual([home, form, dialog, dialog]);
});

test('a sheet opens once its code has loaded, if the user is still waiting for it', async () => {
  const codes: ((view: PageView) => void)[] = [];
  const sheet = () => page(() => new Promise<PageView>((resolve) => codes.push(resolve)), 'sheet');
  const [unwanted, wanted] = [sheet(), sheet()];
  const answer = push(unwanted);
  void push(form);
  void push(wanted);
  expect(openPages()).toEqual([home, form]);
  for (const come of codes) come(() => null);
  expect(await answer).toBeUndefined();
  await expect.poll(openPages).toEqual([home, form, wanted]);
});

test('of two pages that are loading, only the one requested last opens', async () => {
  const answers: (() => void)[] = [];
  const ask = (target: typeof home) =>
    void pushWhenReady(target, () => new Promise((resolve) => answers.push(() => resolve({}))));
  ask(form);
  ask(other);
  for (const answer of answers) answer();
  await expect.poll(openPages).toEqual([home, other]);
});

test('a failure to open a page is reported only to a user who is still waiting', async () => {
  const fail = () => pushWhenReady(form, () => Promise.reject(new Error('offline')));
  await expect(fail()).rejects.toThrow('offline');
  const opening = fail();
  void push(other);
  expect(await opening).toBeUndefined();
});

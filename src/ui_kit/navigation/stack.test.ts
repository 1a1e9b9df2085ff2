import { beforeEach, expect, test } from 'vitest';
import { back, type PageView, page, push, pushWhenReady, replaceAll } from '.';
import { stack } from './stack';

const blank = (): PageView => () => null;
const [home, form, other, result] = [page(blank), page(blank), page(blank), page(blank)];
const openPages = () => stack.open.map((layer) => layer.page);

beforeEach(() => replaceAll(home));

test('a page replaces itself, also under another one, and does nothing once it has closed', () => {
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

test('of two pages that the user waits for only the one asked for last opens', async () => {
  const answers: (() => void)[] = [];
  const ask = (target: typeof home) =>
    void pushWhenReady(target, () => new Promise((resolve) => answers.push(() => resolve({}))));
  ask(form);
  ask(other);
  for (const answer of answers) answer();
  await expect.poll(openPages).toEqual([home, other]);
});

import { expect, test, vi } from 'vitest';
import { page, push, replaceAll } from '../navigation';
import { askAbout } from './ask_about';
import { toasts } from './toasts';

const here = page(() => () => null);

const sharing = (...later: number[]) => ({
  shown: { percent: 40, version: 1 },
  question: ({ percent }: { percent: number }) => ({ message: `你将获得 ${percent}%` }),
  ask: vi.fn(async (_: { message: string }) => true),
  read: vi.fn(async () => ({ percent: later.shift()!, version: 2 })),
});

test('an answer counts only for the question as shown; if the facts have changed, the user is asked again', async () => {
  replaceAll(here);
  const same = sharing(40);
  expect(await askAbout(same)).toEqual({ row: { percent: 40, version: 2 }, answer: true });
  expect(same.ask).toHaveBeenCalledOnce();

  const changed = sharing(1, 1);
  changed.ask.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  expect(await askAbout(changed)).toBeUndefined();
  expect(changed.ask.mock.calls).toEqual([[{ message: '你将获得 40%' }], [{ message: '你将获得 1%' }]]);
});

test('after the user has left, a changed record leads to no second question and no action', async () => {
  replaceAll(here);
  const left = sharing(1);
  left.read.mockImplementationOnce(async () => {
    void push(here);
    return { percent: 1, version: 2 };
  });
  expect(await askAbout(left)).toBeUndefined();
  expect(left.ask).toHaveBeenCalledOnce();
  expect(toasts.current?.text).toBe('内容有变化，尚未提交，请重新确认');
});

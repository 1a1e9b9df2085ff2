import { expect, test, vi } from 'vitest';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { SearchedList } from '../hr_desk/searched_list';
import { PagerList } from './pager_list';
import { directionText, hrDurationText } from './work_texts';

const named = (...ids: string[]) => ids.map((id) => ({ id }));

test('goes back one page when the last page has become empty', async () => {
  let rows = named('a', 'b', 'c');
  const load = async (page: number) => ({ rows: rows.slice((page - 1) * 2, page * 2), total: rows.length });
  const list = new PagerList(new ScreenScope(), load, 2);
  await list.open(2);
  expect([list.rows, list.page, list.pageCount]).toEqual([named('c'), 2, 2]);
  rows = named('a', 'b');
  await list.refresh();
  expect([list.rows, list.page, list.pageCount]).toEqual([named('a', 'b'), 1, 1]);
});

test('stays on the current page if another one fails, and ignores outdated responses', async () => {
  const answers: ((rows?: string[]) => void)[] = [];
  const load = () =>
    new Promise<{ rows: { id: string }[]; total: number }>((resolve, reject) => {
      answers.push((rows) =>
        rows ? resolve({ rows: named(...rows), total: 9 }) : reject(new Error('断网了')),
      );
    });
  const list = new PagerList(new ScreenScope(), load, 2);
  const [late, first] = [list.open(1), list.open(1)];
  answers[1]!(['new']);
  await first;
  answers[0]!(['old']);
  await late;
  const next = list.open(2);
  expect([list.page, list.rows]).toEqual([2, named('new')]);
  answers[2]!();
  await next;
  expect([list.page, list.rows, list.failure, toasts.current?.text]).toEqual([
    1,
    named('new'),
    undefined,
    '断网了',
  ]);

  const other = list.startAnew();
  expect([list.rows, list.isLoading]).toEqual([[], true]);
  answers[3]!();
  await other;
  expect([list.failure, list.isLoading]).toEqual(['断网了', false]);

  const again = list.refresh();
  answers[4]!([]);
  await again;
  // Platform notices reload the list in the background, without a loading indicator.
  const catchingUp = list.catchUp();
  expect(list.isLoading).toBe(false);
  answers[5]!();
  await catchingUp;
  expect([list.failure, list.isLoading]).toEqual([undefined, false]);
  list.catchUp();
  answers[6]!(['new']);
  await expect.poll(() => list.rows).toEqual(named('new'));
});

test('clearing the search field loads the full list', async () => {
  const load = vi.fn(async () => ({ rows: [], total: 0 }));
  const people = new SearchedList(new ScreenScope(), load, 2);
  people.type('13800');
  await people.search();
  people.type('');
  expect(load.mock.calls).toEqual([
    [1, '13800'],
    [1, ''],
  ]);
});

test('durations and services as text', () => {
  const seconds = [59, 60, 90, 3599, 3600, 3660];
  expect(seconds.map(hrDurationText).join('，')).toBe(
    '59 秒，1 分钟，2 分钟，60 分钟，1 小时，1 小时 1 分钟',
  );
  expect(directionText({ gameName: '星陨', serviceType: 'coaching', zoneNames: ['一区', ' ', '二区'] })).toBe(
    '星陨 · 练 · 一区 / 二区',
  );
  expect(directionText({}, '全部游戏')).toBe('全部游戏 · 全部服务');
});

test('retries a failed load a limited number of times', async () => {
  vi.useFakeTimers();
  const load = vi.fn(async () => Promise.reject<{ rows: { id: string }[]; total: number }>(new Error()));
  await new PagerList(new ScreenScope(), load, 2).refresh();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(load).toHaveBeenCalledTimes(5);
  vi.useRealTimers();
});

import { describe, expect, test, vi } from 'vitest';
import { newRequestId, requireKeyPart } from './keys';
import {
  intOf,
  readDouble,
  readFlag,
  readFlagOrNumber,
  readInt,
  readNotificationSwitch,
  readPositiveId,
  readPreferenceFlag,
  readStoredFiles,
} from './readers';
import { SerialQueue, singleFlight, withTimeout } from './tasks';
import {
  formatDate,
  formatDateTime,
  formatLength,
  formatMonthDayTime,
  formatShortDateTime,
  readDateTime,
  readServerTime,
  serverDay,
  writeServerTime,
} from './times';

describe('numbers', () => {
  test.each([
    // value, readInt, intOf, readDouble
    [12, 12, 12, 12],
    [' 200 ', 200, 200, 200],
    [3.7, undefined, 3, 3.7],
    [-3.7, undefined, -3, -3.7],
    ['3.7', undefined, 0, 3.7],
    ['', undefined, 0, undefined],
    [null, undefined, 0, undefined],
    ['12个', undefined, 0, undefined],
    [[], undefined, 0, undefined],
    [9e300, undefined, 0, 9e300],
    ['9'.repeat(400), undefined, 0, undefined],
  ])('%j', (value, int, cut, decimal) => {
    expect(readInt(value, undefined)).toBe(int);
    expect(intOf(value)).toBe(cut);
    expect(readDouble(value, undefined)).toBe(decimal);
  });

  test('an id keeps all its digits, and an invalid one is rejected by name', () => {
    expect(readPositiveId('1938475610293847561', '游戏ID')).toBe('1938475610293847561');
    for (const bad of [undefined, 0, '-3', '1.5', 'a1']) {
      expect(() => readPositiveId(bad, '游戏ID')).toThrow('游戏ID 格式异常');
    }
  });
});

test.each([
  // value, flag, flag or number, preference, notification switch
  [true, true, true, true, true],
  [false, false, false, false, false],
  ['TRUE', true, true, true, true],
  ['1', true, true, true, false],
  [1, true, true, true, false],
  [2, false, true, true, true],
  ['0', false, false, false, true],
  [' Yes ', true, true, true, true],
  [undefined, false, false, true, true],
])('truth of %j', (value, flag, truth, preference, notification) => {
  expect([
    readFlag(value),
    readFlagOrNumber(value),
    readPreferenceFlag(value),
    readNotificationSwitch(value),
  ]).toEqual([flag, truth, preference, notification]);
});

test('stored files stay paired if one of them has no id', () => {
  expect(readStoredFiles([5, 0, null, '1938475610293847561', 9], ['a', 'b', 'c', ' d '])).toEqual([
    { id: '5', url: 'a' },
    { id: '1938475610293847561', url: 'd' },
    { id: '9', url: '' },
  ]);
  expect(readStoredFiles(null, ['a'])).toEqual([]);
});

describe('times', () => {
  const local = new Date(2026, 2, 5, 9, 7, 30);
  const utc = (text: string) => new Date(`2026-03-0${text}Z`);

  test.each([
    ['2026-03-05 09:07:30', utc('5T01:07:30')],
    ['2026-03-05', utc('4T16:00:00')],
    ['2026-03-05T09:07:30.250+0900', utc('5T00:07:30.250')],
    ['2026-03-05T09:07:30Z', utc('5T09:07:30')],
    ['2026-13-05', undefined],
    ['昨天', undefined],
    ['', undefined],
    [null, undefined],
  ])('%s', (text, expected) => {
    expect(readServerTime(text)).toEqual(expected);
    expect(readDateTime(text)).toEqual(expected);
  });

  test('a server time as text is the same moment, and keeps its date', () => {
    expect(writeServerTime(utc('5T20:07:30'))).toBe('2026-03-06 04:07:30');
    expect(serverDay(readServerTime('2026-03-05 00:00:00'))).toBe('2026-03-05');
  });

  test('milliseconds as number or text', () => {
    expect(readDateTime(local.getTime())).toEqual(local);
    expect(readDateTime(String(local.getTime()))).toEqual(local);
    expect(readDateTime('9999999999999999')).toBeUndefined();
  });

  test('as text', () => {
    expect(formatDate(local)).toBe('2026-03-05');
    expect(formatDateTime(local)).toBe('2026-03-05 09:07');
    expect(formatDateTime(undefined, '--')).toBe('--');
    expect(formatMonthDayTime(local)).toBe('3月5日 09:07');
    expect(formatShortDateTime(local)).toBe('03-05 09:07');
    expect([7.9, 4500].map(formatLength)).toEqual(['00:07', '75:00']);
  });
});

test('key parts', () => {
  expect(requireKeyPart(' drafts ', 'key')).toBe('drafts');
  expect(() => requireKeyPart('  ', 'key')).toThrow('不能为空');
  expect(() => requireKeyPart('a.b', 'key')).toThrow('不能包含点号');
  expect(newRequestId()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(newRequestId()).not.toBe(newRequestId());
});

describe('tasks', () => {
  test('a queue keeps the order and survives a failure', async () => {
    const queue = new SerialQueue();
    const steps: string[] = [];
    const slow = queue.run(async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      steps.push('slow');
    });
    const failing = queue.run(() => {
      steps.push('failing');
      throw new Error('no');
    });
    const last = queue.run(() => steps.push('last'));
    await expect(failing).rejects.toThrow('no');
    await Promise.all([slow, last]);
    expect(steps).toEqual(['slow', 'failing', 'last']);
  });

  test('a single flight is shared while it runs, and starts again after a failure', async () => {
    const task = vi.fn().mockRejectedValueOnce(new Error('no')).mockResolvedValue('yes');
    const load = singleFlight(task);
    const [first, second] = await Promise.allSettled([load(), load()]);
    expect([first.status, second.status, task.mock.calls.length]).toEqual(['rejected', 'rejected', 1]);
    expect(await load()).toBe('yes');
  });

  test('a timeout', async () => {
    await expect(withTimeout(new Promise(() => {}), 1)).rejects.toMatchObject({ name: 'TimeoutError' });
    await expect(withTimeout(Promise.reject(new Error('no')), 50)).rejects.toThrow('no');
    expect(await withTimeout(Promise.resolve(1), 50)).toBe(1);
  });
});

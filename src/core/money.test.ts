import { expect, test } from 'vitest';
import {
  amountText,
  formatBeans,
  formatMoney,
  parseAmountCents,
  readWholeCents,
  readYuan,
  tryParseAmountCents,
} from './money';

test.each([
  ['0', 0],
  ['+3', 300],
  ['-0.5', -50],
  ['-1.05', -105],
  [' 12.3400 ', 1234],
  [10.5, 1050],
  ['12.341', '金额精度超过分'],
  ['1,200', '金额格式异常'],
  ['5.', '金额格式异常'],
  [null, '金额格式异常'],
])('an amount of %j', (value, expected) => {
  if (typeof expected === 'number') expect(parseAmountCents(value)).toBe(expected);
  else expect(() => parseAmountCents(value)).toThrow(expected);
});

test('typed text and whole cents', () => {
  expect(tryParseAmountCents('12.3')).toBe(1230);
  expect(tryParseAmountCents('88.')).toBe(8800);
  expect(tryParseAmountCents('12.345')).toBeUndefined();
  const pasted = ['1,000', '1 000', '¥12,345,678.90', '1,5', '88。5', '1234567'];
  expect(pasted.map(amountText(6))).toEqual(['1000', '1000', '123456', '1', '88.5', '123456']);
  expect(readWholeCents('500')).toBe(500);
  expect(() => readWholeCents('12.5', '余额')).toThrow('余额格式异常');
});

test('computed amounts in yuan', () => {
  expect([12.5, -0.01, 0.1 + 0.2, null, 'much'].map(readYuan)).toEqual([1250, -1, 30, 0, 0]);
});

test('amounts as text', () => {
  expect([5, -5, 100, 123456, -150].map(formatMoney)).toEqual([
    '¥0.05',
    '-¥0.05',
    '¥1.00',
    '¥1234.56',
    '-¥1.50',
  ]);
  expect([7, -1999].map(formatBeans)).toEqual(['0.07 金豆', '-19.99 金豆']);
});

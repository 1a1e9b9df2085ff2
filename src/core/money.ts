import { AppError, FormatError } from './values/errors';
import { readDouble, readInt, textOf } from './values/readers';

/** An amount in whole cents. One gold bean is worth one yuan. */
export type Money = number;

/** Parses an amount in yuan. More than two decimals are rejected unless they are zeros. */
export function parseAmountCents(value: unknown, label = '金额'): Money {
  const match = /^([+-]?)(\d+)(?:\.(\d+))?$/.exec(textOf(value));
  if (!match) throw new FormatError(`${label}格式异常`);
  const [, sign, whole, fraction = ''] = match;
  if (/[1-9]/.test(fraction.slice(2))) throw new FormatError(`${label}精度超过分`);
  const cents = Number(whole) * 100 + Number(fraction.slice(0, 2).padEnd(2, '0'));
  return sign === '-' && cents ? -cents : cents;
}

/** Like `parseAmountCents`, for text being typed, which may end in a decimal point. Undefined if invalid. */
export function tryParseAmountCents(text: string): Money | undefined {
  try {
    return parseAmountCents(text.replace(/\.\s*$/, ''));
  } catch (error) {
    if (error instanceof AppError) return undefined;
    throw error;
  }
}

/** Reads an amount that the backend sends in cents. */
export function readWholeCents(value: unknown, label = '金额'): Money {
  const cents = readInt(value, undefined);
  if (cents === undefined) throw new FormatError(`${label}格式异常`);
  return cents;
}

/**
 * Turns typed or pasted text into an amount with at most `digits` digits and two decimals. Accepts the
 * decimal point of Chinese keyboards, and "¥1,000" and "1 000" as a thousand.
 */
export const amountText =
  (digits: number) =>
  (text: string): string => {
    const plain = text
      .replace(/^\s*[¥￥]?\s*/, '')
      .replace(/[,，\s](?=\d{3}(?!\d))/g, '')
      .replace('。', '.');
    return new RegExp(`^\\d{0,${digits}}(?:\\.\\d{0,2})?`).exec(plain)?.[0] ?? '';
  };

/** A computed amount in yuan, rounded to the nearest cent; 0 if missing or invalid. */
export const readYuan = (value: unknown): Money => parseAmountCents(readDouble(value, 0).toFixed(2));

/** 12.34 */
export function formatCentsPlain(cents: Money): string {
  const digits = String(Math.abs(cents)).padStart(3, '0');
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** ¥12.34, as sellers see it. */
export function formatMoney(cents: Money): string {
  return `${cents < 0 ? '-' : ''}¥${formatCentsPlain(Math.abs(cents))}`;
}

/** 12.34 金豆, as buyers see it. */
export const formatBeans = (cents: Money) => `${formatCentsPlain(cents)} 金豆`;

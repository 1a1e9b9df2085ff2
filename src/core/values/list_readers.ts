import { FormatError } from './errors';
import { isJsonObject, type JsonObject, textOf } from './readers';

/** The objects of a list, each read with `read`. Everything that is no list is an empty one. */
export function readObjects<Row>(value: unknown, read: (json: JsonObject) => Row): Row[] {
  return Array.isArray(value) ? value.filter(isJsonObject).map(read) : [];
}

/** The texts of a list without the empty ones. */
export function readTexts(value: unknown): string[] {
  return Array.isArray(value) ? value.map(textOf).filter(Boolean) : [];
}

/** Each text once, where it came first. */
export const readDistinctTexts = (value: unknown): string[] => [...new Set(readTexts(value))];

/** For lists that may be missing but are broken when something else stands in their place. */
export function requireList(value: unknown, label: string): unknown[] {
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value)) throw new FormatError(`${label} 格式异常`);
  return value;
}

/** An id that may be missing; what is no whole number counts as missing. */
export function readOptionalId(value: unknown): string | undefined {
  const text = textOf(value);
  return /^\d+$/.test(text) ? text : undefined;
}

export const readIds = (value: unknown): string[] => readTexts(value).filter((text) => /^\d+$/.test(text));

/** For calls that take only so many at once. */
export const inBatches = <T>(rows: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(rows.length / size) }, (_, index) =>
    rows.slice(index * size, (index + 1) * size),
  );

import { FormatError } from './errors';
import { isJsonObject, type JsonObject, textOf } from './readers';

/** Reads the objects in a list. Anything but a list counts as empty. */
export function readObjects<Row>(value: unknown, read: (json: JsonObject) => Row): Row[] {
  return Array.isArray(value) ? value.filter(isJsonObject).map(read) : [];
}

/** The non-empty texts of a list. */
export function readTexts(value: unknown): string[] {
  return Array.isArray(value) ? value.map(textOf).filter(Boolean) : [];
}

/** The non-empty texts of a list without duplicates. */
export const readDistinctTexts = (value: unknown): string[] => [...new Set(readTexts(value))];

/** For lists that may be missing. Throws if the value is anything else. */
export function requireList(value: unknown, label: string): unknown[] {
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value)) throw new FormatError(`${label} 格式异常`);
  return value;
}

/** Undefined unless the value is an integer. */
export function readOptionalId(value: unknown): string | undefined {
  const text = textOf(value);
  return /^\d+$/.test(text) ? text : undefined;
}

export const readIds = (value: unknown): string[] => readTexts(value).filter((text) => /^\d+$/.test(text));

/** Splits rows for calls that accept a limited number at once. */
export const inBatches = <T>(rows: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(rows.length / size) }, (_, index) =>
    rows.slice(index * size, (index + 1) * size),
  );

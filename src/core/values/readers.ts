import { FormatError } from './errors.ts';

/**
 * Readers for decoded JSON, where any value may be missing or have the wrong type. A reader's fallback may be
 * `undefined`: `readInt(json.groupId, undefined)`.
 */

export type JsonObject = Record<string, unknown>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value if it is an object, otherwise undefined. */
export const objectOrUndefined = (value: unknown): JsonObject | undefined =>
  isJsonObject(value) ? value : undefined;

/** The value if it is an object, otherwise an empty one. */
export const objectOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : {});

/** The first value found under these names. Parts of the backend write order_no for orderNo. */
export function valueIn(json: JsonObject, ...names: string[]): unknown {
  const keys = names.flatMap((name) => [
    name,
    name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
  ]);
  return keys.map((key) => json[key]).find((value) => value !== undefined && value !== null);
}

/** The untrimmed text, for codes in which blanks count. "" for objects, lists and missing values. */
export const exactTextOf = (value: unknown): string =>
  typeof value === 'object' || value === undefined ? '' : String(value);

/** The trimmed text; "" for objects, lists and missing values. */
export const textOf = (value: unknown): string => exactTextOf(value).trim();

/** Looks up a word from outside in a table. Plain indexing would also find "constructor". */
export const lookUp = <Entry>(table: Readonly<Record<string, Entry>>, word: string): Entry | undefined =>
  Object.hasOwn(table, word) ? table[word] : undefined;

/** Reads a code of the backend, such as "IN_SERVICE", in capitals. */
export const codeOf = (value: unknown): string => textOf(value).toUpperCase();

/** Reads several fields as trimmed texts, "" for missing ones. */
export const textsIn = <Name extends string>(json: JsonObject, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, textOf(json[name])])) as Record<Name, string>;

/** Parses an http or https address with a host. `URL` alone would also accept "https:a". */
export const parseWebAddress = (text: string): URL | undefined =>
  /^https?:\/\/[^/?#\\]/i.test(text.trim()) ? (URL.parse(text) ?? undefined) : undefined;

export const isWebAddress = (text: string): boolean => parseWebAddress(text) !== undefined;

export function textOr<F>(value: unknown, fallback: F): string | F {
  return textOf(value) || fallback;
}

/**
 * Reads an integer from a number or text. The fallback is for anything else, such as 3.7 or an unsafe
 * integer.
 */
export function readInt<F>(value: unknown, fallback: F): number | F {
  const text = textOf(value);
  const number = Number(text);
  return /^[+-]?\d+$/.test(text) && Number.isSafeInteger(number) ? number : fallback;
}

/** Like `readInt` with 0 as fallback, but truncates a number such as 3.7. */
export const intOf = (value: unknown): number =>
  readInt(typeof value === 'number' ? Math.trunc(value) : value, 0);

/** Reads a decimal number from a number or text. */
export function readDouble<F>(value: unknown, fallback: F): number | F {
  const text = textOf(value);
  const number = Number(text);
  return text && Number.isFinite(number) ? number : fallback;
}

/** Reads a text that must not be missing. */
export function requiredText(value: unknown, label: string): string {
  const text = textOf(value);
  if (!text) throw new FormatError(`${label} 格式异常`);
  return text;
}

/** Reads an id that must not be missing. Ids have up to 19 digits, so they stay text. */
export function readPositiveId(value: unknown, label: string): string {
  const text = textOf(value);
  if (!/^\d*[1-9]\d*$/.test(text)) throw new FormatError(`${label} 格式异常`);
  return text;
}

/** The backend writes flags as true, 1, "true", "yes" or "Y". Anything else is false. */
export const readFlag = (value: unknown): boolean =>
  ['true', '1', 'yes', 'y'].includes(textOf(value).toLowerCase());

/** For flags that may hold a level or a count: any number except 0 is true. */
export const readFlagOrNumber = (value: unknown): boolean =>
  typeof value === 'number' ? value !== 0 : readFlag(value);

/** Preferences are on by default. */
export function readPreferenceFlag(value: unknown): boolean {
  return !['false', '0'].includes(textOf(value).toLowerCase());
}

/** The backend's notification switches are inverted: "0" means on, "1" means off. */
export function readNotificationSwitch(value: unknown): boolean {
  return !['false', '1'].includes(textOf(value).toLowerCase());
}

export type StoredFile = { id: string; url: string };

/** Uploaded files arrive as a list of ids and a list of addresses in the same order. */
export function readStoredFiles(ids: unknown, urls: unknown): StoredFile[] {
  if (!Array.isArray(ids)) return [];
  const addresses = Array.isArray(urls) ? urls : [];
  return ids
    .map((id, index) => ({ id: textOf(id), url: textOf(addresses[index]) }))
    .filter((file) => file.id !== '' && file.id !== '0');
}

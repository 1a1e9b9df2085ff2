import { FormatError } from './errors.ts';

/**
 * Readers for values of decoded JSON that may have any type or be missing. Where a reader takes a
 * fallback, `undefined` is as good as any: `readInt(json.groupId, undefined)`.
 */

export type JsonObject = Record<string, unknown>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value itself, or nothing in place of anything that is no object. */
export const knownObject = (value: unknown): JsonObject | undefined =>
  isJsonObject(value) ? value : undefined;

/** The same with an empty object for nothing. */
export const objectOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : {});

/** The value under the first of these names that has one. Parts of the backend write order_no for orderNo. */
export function valueIn(json: JsonObject, ...names: string[]): unknown {
  const keys = names.flatMap((name) => [
    name,
    name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
  ]);
  return keys.map((key) => json[key]).find((value) => value !== undefined && value !== null);
}

/** The text as it came, "" for none. A code with a blank in it is another code. Objects and lists say nothing. */
export const exactTextOf = (value: unknown): string =>
  typeof value === 'object' || value === undefined ? '' : String(value);

/** The value as trimmed text, "" for none. */
export const textOf = (value: unknown): string => exactTextOf(value).trim();

/** What a table has for a word from outside. Every object knows "constructor", but no table has it. */
export const lookUp = <Entry>(table: Readonly<Record<string, Entry>>, word: string): Entry | undefined =>
  Object.hasOwn(table, word) ? table[word] : undefined;

/** One of the backend's words for a state or a kind, such as "IN_SERVICE". */
export const codeOf = (value: unknown): string => textOf(value).toUpperCase();

/** These fields as trimmed texts, "" for each that is missing. */
export const textsIn = <Name extends string>(json: JsonObject, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, textOf(json[name])])) as Record<Name, string>;

/** Reads an http or https address that names its host. `URL` alone would make "https:a" one too. */
export const parseWebAddress = (text: string): URL | undefined =>
  /^https?:\/\/[^/?#\\]/i.test(text.trim()) ? (URL.parse(text) ?? undefined) : undefined;

export const isWebAddress = (text: string): boolean => parseWebAddress(text) !== undefined;

export function textOr<F>(value: unknown, fallback: F): string | F {
  return textOf(value) || fallback;
}

/** A whole number or the text of one; neither 3.7 nor a number too large to be exact. */
export function readInt<F>(value: unknown, fallback: F): number | F {
  const text = textOf(value);
  const number = Number(text);
  return /^[+-]?\d+$/.test(text) && Number.isSafeInteger(number) ? number : fallback;
}

/** Like `readInt` with 0 for none, but a number such as 3.7 is cut to 3. */
export const intOf = (value: unknown): number =>
  readInt(typeof value === 'number' ? Math.trunc(value) : value, 0);

/** A decimal number or the text of one. */
export function readDouble<F>(value: unknown, fallback: F): number | F {
  const text = textOf(value);
  const number = Number(text);
  return text && Number.isFinite(number) ? number : fallback;
}

/** A text that has to be there. */
export function requiredText(value: unknown, label: string): string {
  const text = textOf(value);
  if (!text) throw new FormatError(`${label} 格式异常`);
  return text;
}

/** An id that has to be there. Ids have up to 19 digits, so they stay text. */
export function readPositiveId(value: unknown, label: string): string {
  const text = textOf(value);
  if (!/^\d*[1-9]\d*$/.test(text)) throw new FormatError(`${label} 格式异常`);
  return text;
}

/** The backend writes flags as true, 1, "true", "yes" or "Y". Anything else is false. */
export const readFlag = (value: unknown): boolean =>
  ['true', '1', 'yes', 'y'].includes(textOf(value).toLowerCase());

/** For flags that may hold a level or a count instead: any number but 0 counts. */
export const readFlagOrNumber = (value: unknown): boolean =>
  typeof value === 'number' ? value !== 0 : readFlag(value);

/** A preference is on until somebody turned it off. */
export function readPreferenceFlag(value: unknown): boolean {
  return !['false', '0'].includes(textOf(value).toLowerCase());
}

/** The server's notification switches count the other way round: "0" is on, "1" is off. */
export function readNotificationSwitch(value: unknown): boolean {
  return !['false', '1'].includes(textOf(value).toLowerCase());
}

export type StoredFile = { id: string; url: string };

/** Uploaded files arrive as a list of ids and a list of addresses that belong together by position. */
export function readStoredFiles(ids: unknown, urls: unknown): StoredFile[] {
  if (!Array.isArray(ids)) return [];
  const addresses = Array.isArray(urls) ? urls : [];
  return ids
    .map((id, index) => ({ id: textOf(id), url: textOf(addresses[index]) }))
    .filter((file) => file.id !== '' && file.id !== '0');
}

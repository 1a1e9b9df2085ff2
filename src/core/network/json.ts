/*
 * Ids have up to 19 digits. As JSON numbers they are too long for JavaScript's, which would change
 * their last digits without a word. So long whole numbers come in as text, and an id that the
 * backend wants as a number goes out with its digits unquoted.
 */

/** A text that nobody closes ends with the input, or each of its quotes would be the start of another search. */
const STRING_OR_NUMBER = /"[^"\\]*(?:\\[\s\S][^"\\]*)*(?:"|\\?$)|-?\d[\d.eE+-]*/g;
const LONG_INTEGER = /^-?\d{16,}$/;

/** Decodes JSON; whole numbers of more than 15 digits become text. Fails with a SyntaxError. */
export function readJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(
    text.replace(STRING_OR_NUMBER, (token) => (LONG_INTEGER.test(token) ? `"${token}"` : token)),
  );
}

const BARE_MARK = '\u0000';
const BARE_ID = /"\\u0000(\d+)"/g;

/** For request bodies: an id that `writeJson` writes as a number. Other text than digits stays text. */
export function bareId(id: string): string {
  return /^(0|[1-9]\d*)$/.test(id) ? BARE_MARK + id : id;
}

export function writeJson(value: unknown): string {
  return JSON.stringify(value).replace(BARE_ID, '$1');
}

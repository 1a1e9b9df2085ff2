/*
 * Ids have up to 19 digits, and JavaScript numbers would silently change the last ones. So long integers are
 * read as text, and ids that the backend wants as numbers are written unquoted.
 */

/** An unclosed string matches up to the end of the input; otherwise the search would be quadratic. */
const STRING_OR_NUMBER = /"[^"\\]*(?:\\[\s\S][^"\\]*)*(?:"|\\?$)|-?\d[\d.eE+-]*/g;
const LONG_INTEGER = /^-?\d{16,}$/;

/** Decodes JSON, with integers of more than 15 digits as text. Throws a SyntaxError. */
export function readJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(
    text.replace(STRING_OR_NUMBER, (token) => (LONG_INTEGER.test(token) ? `"${token}"` : token)),
  );
}

const UNQUOTED_MARK = '\u0000';
const UNQUOTED_ID = /"\\u0000(\d+)"/g;

/** Marks an id that `writeJson` should write as a number. Text that is not a number stays text. */
export function bareId(id: string): string {
  return /^(0|[1-9]\d*)$/.test(id) ? UNQUOTED_MARK + id : id;
}

export function writeJson(value: unknown): string {
  return JSON.stringify(value).replace(UNQUOTED_ID, '$1');
}

/**
 * Ids have 19 digits, more than a JavaScript number can hold. The wire carries them as bare JSON numbers,
 * the code keeps them as texts; nothing here ever turns one into a number.
 */
const textOrNumber = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g;
const idValue = /(?<!\\)"([1-9]\d{18})"(?!:)/g;

export function parseWireJson(text: string): unknown {
  return JSON.parse(
    text.replace(textOrNumber, (token) => (/^-?\d{16,}$/.test(token) ? `"${token}"` : token)),
  );
}

export function writeWireJson(value: unknown): string {
  return JSON.stringify(value).replace(idValue, '$1');
}

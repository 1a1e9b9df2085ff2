/* Ids have 19 digits, more than a JavaScript number can hold. On the wire they are numbers, in the code strings. */
export { readJson as parseWireJson } from '../src/core/network/json';

const idValue = /(?<!\\)"([1-9]\d{18})"(?!:)/g;

export function writeWireJson(value: unknown): string {
  return JSON.stringify(value).replace(idValue, '$1');
}

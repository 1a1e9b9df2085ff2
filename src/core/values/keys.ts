import { ArgumentError } from './errors';

/** Trims one part of a dotted key. Throws if it is not valid. */
export function requireKeyPart(text: string, argument: string): string {
  const part = text.trim();
  if (!part) throw new ArgumentError('不能为空', argument, text);
  if (part.includes('.')) throw new ArgumentError('不能包含点号', argument, text);
  return part;
}

export const hexOf = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

export const base64Of = (bytes: Uint8Array): string =>
  btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));

/** Formats 16 bytes as a UUID: version 4 for random bytes, 5 for a digest. */
export function uuidOf(bytes: Uint8Array, version: 4 | 5): string {
  bytes[6] = (bytes[6]! & 0x0f) | (version << 4);
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return hexOf(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/**
 * A random UUID that lets the backend recognise a request sent twice. `crypto.randomUUID` does not
 * exist on pages served over plain http.
 */
export const newRequestId = (): string => uuidOf(crypto.getRandomValues(new Uint8Array(16)), 4);

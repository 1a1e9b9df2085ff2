import { ecb } from '@noble/ciphers/aes.js';
import { PKCS1_KEM, type PublicKey } from 'micro-rsa-dsa-dh/rsa.js';
import { base64Of, hexOf } from '../values/keys';

/*
 * Bodies with secrets are encrypted with AES-256-ECB and a new key per request. The key is sent along,
 * encrypted with the backend's RSA public key.
 */

const KEY_LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';
const KEY_LENGTH = 32;

/** 32 letters and digits; their bytes are the AES key. */
export function newSessionKey(): string {
  let key = '';
  while (key.length < KEY_LENGTH) {
    const [byte = 0] = crypto.getRandomValues(new Uint8Array(1));
    // Higher bytes are skipped: they would make the first letters more likely.
    if (byte < KEY_LETTERS.length * 4) key += KEY_LETTERS[byte % KEY_LETTERS.length];
  }
  return key;
}

/** Encrypts the session key with the backend's public key. */
export function wrapSessionKey(key: string, publicKeyBase64: string): string {
  if (!publicKeyBase64.trim()) throw new Error('RSA public key is not configured');
  const publicKey = readPublicKey(fromBase64(publicKeyBase64.trim()));
  return base64Of(PKCS1_KEM.encrypt(publicKey, encode(base64Of(encode(key)))));
}

export function encryptText(text: string, key: string): string {
  return base64Of(ecb(encode(key)).encrypt(encode(text)));
}

export function decryptText(base64: string, key: string): string {
  return new TextDecoder().decode(ecb(encode(key)).decrypt(fromBase64(base64)));
}

export function fromBase64(text: string): Uint8Array {
  return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
}

const encode = (text: string) => new TextEncoder().encode(text);

/** Reads a SubjectPublicKeyInfo: (algorithm, bit string with (modulus, exponent)). */
function readPublicKey(der: Uint8Array): PublicKey {
  const info = readDer(der);
  const bits = readDer(readDer(info.content).rest);
  const modulus = readDer(readDer(bits.content.subarray(1)).content);
  return { n: toBigInt(modulus.content), e: toBigInt(readDer(modulus.rest).content) };
}

/** The content of the first DER element, and the bytes after it. */
function readDer(bytes: Uint8Array): { content: Uint8Array; rest: Uint8Array } {
  let start = 2;
  let length = bytes[1] ?? 0;
  if (length > 0x80) {
    start += length - 0x80;
    length = Number(toBigInt(bytes.subarray(2, start)));
  }
  return { content: bytes.subarray(start, start + length), rest: bytes.subarray(start + length) };
}

const toBigInt = (bytes: Uint8Array) => BigInt(`0x${hexOf(bytes)}`);

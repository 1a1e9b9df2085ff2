import {
  constants,
  createCipheriv,
  createDecipheriv,
  generateKeyPairSync,
  privateDecrypt,
} from 'node:crypto';

/** Created at each start. The app gets the public key with its page. */
const keys = generateKeyPairSync('rsa', { modulusLength: 2048 });

export const publicKeyBase64 = keys.publicKey.export({ type: 'spki', format: 'der' }).toString('base64');

/**
 * Decrypts the "encrypt-key" header, the key that the app has created for one request. Node no longer removes
 * PKCS #1 v1.5 padding, so it is removed here: 0, 2, random bytes without a zero, 0, then the content.
 */
export function unwrapSessionKey(header: string): Buffer {
  const padded = privateDecrypt(
    { key: keys.privateKey, padding: constants.RSA_NO_PADDING },
    Buffer.from(header, 'base64'),
  );
  const content = padded.subarray(padded.indexOf(0, 2) + 1).toString();
  return Buffer.from(content, 'base64');
}

export function decryptBody(base64: string, key: Buffer): string {
  const decipher = createDecipheriv('aes-256-ecb', key, null);
  return decipher.update(base64, 'base64', 'utf8') + decipher.final('utf8');
}

export function encryptBody(text: string, key: Buffer): string {
  const cipher = createCipheriv('aes-256-ecb', key, null);
  return cipher.update(text, 'utf8', 'base64') + cipher.final('base64');
}

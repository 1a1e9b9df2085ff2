import { createCipheriv, generateKeyPairSync } from 'node:crypto';
import { PKCS1_KEM } from 'micro-rsa-dsa-dh/rsa.js';
import { expect, test } from 'vitest';
import { decryptText, encryptText, fromBase64, newSessionKey, wrapSessionKey } from './body_encryption';

test('bodies use AES-256-ECB with PKCS #7 padding, as other libraries do', () => {
  const key = newSessionKey();
  const text = '{"password":"密码 🔒"}';
  const cipher = createCipheriv('aes-256-ecb', key, null);
  const expected = cipher.update(text, 'utf8', 'base64') + cipher.final('base64');
  expect(encryptText(text, key)).toBe(expected);
  expect(decryptText(expected, key)).toBe(text);
});

test('only the private key can decrypt the session key', () => {
  const pair = generateKeyPairSync('rsa', { modulusLength: 2048 });
  const publicKey = pair.publicKey.export({ type: 'spki', format: 'der' }).toString('base64');
  const { n, d } = pair.privateKey.export({ format: 'jwk' });
  const toBigInt = (part = '') => BigInt(`0x${Buffer.from(part, 'base64url').toString('hex')}`);

  const key = newSessionKey();
  const opened = PKCS1_KEM.decrypt(
    { n: toBigInt(n), d: toBigInt(d) },
    fromBase64(wrapSessionKey(key, publicKey)),
  );
  expect(key).toMatch(/^[A-Za-z0-9]{32}$/);
  expect(Buffer.from(Buffer.from(opened).toString(), 'base64').toString()).toBe(key);
  expect(() => wrapSessionKey(key, ' ')).toThrow('RSA public key is not configured');
});

import { expect, test } from 'vitest';
import { configText, configuredOrigins, parseRuntimeConfig } from './runtime_config';

const complete = {
  baseUrl: 'https://a.example',
  baseUrlProbePath: '/health',
  androidClientId: 'a',
  iosClientId: 'i',
  rsaPublicKeyBase64: 'key',
};
const parse = (changes: object) => parseRuntimeConfig(JSON.stringify({ ...complete, ...changes }));

test.each([
  [
    { baseUrls: [' https://b.example ', '', 'https://c.example'] },
    ['https://b.example', 'https://c.example'],
  ],
  [
    { ipBaseUrls: ['http://10.0.0.1', 'https://a.example'], fallbackDomainBaseUrl: 'https://d.example' },
    ['https://a.example', 'http://10.0.0.1', 'https://d.example'],
  ],
])('origins of %j', (changes, origins) => {
  parse(changes);
  expect(configuredOrigins()).toEqual(origins);
});

test.each([
  [{ baseUrls: [] }, 'No service origin configured'],
  [{ baseUrls: ['ftp://a.example'] }, 'Invalid service origin'],
  [{ baseUrls: ['a.example'] }, 'Invalid service origin'],
  [{ baseUrls: ['http://'] }, 'Invalid service origin'],
  [{ baseUrlProbePath: 'health' }, 'Health route must start with "/"'],
  [{ iosClientId: undefined }, 'Platform client identity is not configured'],
  [{ rsaPublicKeyBase64: '' }, 'RSA public key is not configured'],
])('%j is refused, and nothing of it stays', (changes, message) => {
  expect(() => parse(changes)).toThrow(message);
  expect(() => configText('baseUrl')).toThrow('before use');
});

test('a setting that is no text', () => {
  parse({ other: 3 });
  expect(configText('missing')).toBe('');
  expect(() => configText('other')).toThrow(TypeError);
});

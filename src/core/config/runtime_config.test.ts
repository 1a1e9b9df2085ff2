import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { deployedConfig } from '../../../scripts/runtime_config';
import { configText, configuredOrigins, parseRuntimeConfig } from './runtime_config';

const complete = {
  baseUrl: 'https://a.example',
  baseUrlProbePath: '/health',
  androidClientId: 'a',
  iosClientId: 'i',
  rsaPublicKeyBase64: 'key',
};
afterEach(() => vi.unstubAllEnvs());

const parse = (changes: object) => parseRuntimeConfig(JSON.stringify({ ...complete, ...changes }));

test.each([
  [
    { baseUrls: [' https://b.example ', '', 'https://c.example/'] },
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
])('%j is rejected as a whole', (changes, message) => {
  expect(() => parse(changes)).toThrow(message);
  expect(() => configText('baseUrl')).toThrow('before use');
});

test('a setting that is not text', () => {
  parse({ other: 3 });
  expect(configText('missing')).toBe('');
  expect(() => configText('other')).toThrow(TypeError);
});

test('the build accepts the example settings and rejects settings that the app could not start with', () => {
  vi.stubEnv('RUNTIME_CONFIG', 'settings.example.json');
  const example = deployedConfig() as object;
  expect(configuredOrigins()).toEqual(['https://api.example.com', 'https://api-2.example.com']);

  const file = join(mkdtempSync(join(tmpdir(), 'settings-')), 'settings.json');
  vi.stubEnv('RUNTIME_CONFIG', file);
  const write = (changes: object) => writeFileSync(file, JSON.stringify({ ...example, ...changes }));
  write({ rsaPublicKeyBase64: '-----BEGIN PUBLIC KEY-----' });
  expect(deployedConfig).toThrow('settings.json: rsaPublicKeyBase64 is no RSA public key');
  write({ baseUrls: [] });
  expect(deployedConfig).toThrow('settings.json: No service origin configured');
});

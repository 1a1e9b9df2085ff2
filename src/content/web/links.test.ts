import { expect, test } from 'vitest';
import { isAllowedRestrictedAddress, normalizeHost, normalizeWebLink, originOf } from './links';

test.each([
  [' example.com/help?id=1 ', 'https://example.com/help?id=1'],
  ['HTTP://Example.com/A', 'http://example.com/A'],
  ['ftp://example.com', undefined],
  ['javascript:alert(1)', undefined],
  ['https://', undefined],
  ['https:example.com', undefined],
  ['', undefined],
])('the link %j opens %j', (link, address) => {
  expect(normalizeWebLink(link)).toBe(address);
});

test.each([
  [' WWW.Example.com:8080 ', 'example.com'],
  ['shop.localhost', 'shop.localhost'],
  [':80', ''],
  ['[2001:db8::1]:443', ''],
  ['2001:db8::1', ''],
])('%j is stored as %j', (host, name) => {
  expect(normalizeHost(host)).toBe(name);
});

test('an origin includes only a non-standard port', () => {
  expect(originOf('https://Example.com:443/a?b')).toBe('https://example.com');
  expect(originOf('http://example.com:8080/a')).toBe('http://example.com:8080');
  expect(originOf('ftp://example.com')).toBeUndefined();
  expect(originOf('about:blank')).toBeUndefined();
});

test('without encryption, a restricted mini program may only use the private network', () => {
  const allowed = ['192.168.1.20', '10.0.0.5', '172.16.0.1', '172.31.0.1', '127.0.0.1', '[::1]:80'];
  const named = ['localhost:5173', 'desk.localhost', 'printer.local'];
  const refused = ['172.32.0.1', '169.254.1.1', '0.0.0.0', '10.example.com', 'example.com', '[fe80::1]'];
  for (const host of [...allowed, ...named])
    expect(isAllowedRestrictedAddress(`http://${host}/`), host).toBe(true);
  for (const host of refused) expect(isAllowedRestrictedAddress(`http://${host}/`), host).toBe(false);
  expect(isAllowedRestrictedAddress('https://example.com')).toBe(true);
  expect(isAllowedRestrictedAddress('file:///etc/hosts')).toBe(false);
});

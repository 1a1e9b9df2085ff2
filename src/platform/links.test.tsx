import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onIncomingLink, openExternalUri, openUrlExternally } from './links';

const opened: string[] = [];
/** A browser that opens only the addresses that the test allows. */
let opens = (_address: string) => true;

beforeEach(() => {
  opened.length = 0;
  opens = () => true;
  vi.spyOn(window, 'open').mockImplementation((address) => {
    opened.push(String(address));
    return opens(String(address)) ? ({} as Window) : null;
  });
  vi.spyOn(window.location, 'assign').mockImplementation((address) => void opened.push(String(address)));
});
afterEach(() => vi.restoreAllMocks());

test.each([
  ['https://a.example/x', ['https://a.example/x', 'http://a.example/x']],
  ['HTTP://a.example/x', ['http://a.example/x', 'https://a.example/x']],
  [' a.example/x ', ['https://a.example/x', 'http://a.example/x']],
  ['', []],
])('variants of "%s" are tried until one opens', async (address, forms) => {
  opens = () => false;
  expect(await openUrlExternally(address)).toBe(false);
  expect(opened).toEqual(forms);
  opens = () => true;
  expect(await openUrlExternally(address)).toBe(forms.length > 0);
});

test.each([
  ['tel:4001234567', true, ['tel:4001234567']],
  ['market://details?id=a', true, ['market://details?id=a']],
  ['help.example', true, ['https://help.example/']],
  ['javascript:alert(1)', false, []],
  ['data:text/html,<script>alert(1)</script>', false, []],
  [' blob:https://a.example/1', false, []],
])('%s', async (address, works, calls) => {
  expect(await openExternalUri(address)).toBe(works);
  expect(opened).toEqual(calls);
});

test('the link that launched the app is delivered once, and later ones as they arrive', async () => {
  window.history.replaceState(null, '', '/?type=group&groupNo=G1');
  const links: string[] = [];
  onIncomingLink((link) => links.push(link))();
  const release = onIncomingLink((link) => links.push(link));
  await globalThis.callApp('kelvaro/app_links', 'onLink', 'tavrel://open?type=login&sid=1');
  release();
  expect(links.map((link) => link.split('?')[1])).toEqual(['type=group&groupNo=G1', 'type=login&sid=1']);
});

import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../sandbox/server';
import { HelpAboutScreen } from '../about/help_about_screen';
import { changelogToText } from './changelog';
import { findNewUpdate } from './find_update';
import { fetchUpdateInfo, isBlocking, readUpdateCheckResult, remindTomorrow } from './update_check';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('an optional update is offered once a day, a forced one always', async () => {
  expect(await findNewUpdate()).toBeUndefined();
  sandbox.control.releaseUpdate({});
  expect(await findNewUpdate()).toMatchObject({ isBlocking: false });
  remindTomorrow(await fetchUpdateInfo());
  expect(await findNewUpdate()).toBeUndefined();
  sandbox.control.releaseUpdate({ forceUpdate: true });
  expect(await findNewUpdate()).toMatchObject({ isBlocking: true });
});

test('the result of a check does not open above a page that the user has gone to meanwhile', async () => {
  const screen = new HelpAboutScreen(new ScreenScope({ isOnTop: false, replace() {} }));
  await screen.checkVersion();
  expect([screen.update?.hasUpdate, stack.top]).toEqual([true, undefined]);
});

test('a forced update without a URL does not block the app', () => {
  const forced = { hasUpdate: 'yes', forceUpdate: 1, fallbackUrls: [' ', null] };
  expect(isBlocking(readUpdateCheckResult(forced))).toBe(false);
  expect(isBlocking(readUpdateCheckResult({ ...forced, updateUrl: 'market://app' }))).toBe(true);
});

test.each([
  ['<p>本次：</p><ul><li>更快</li><li>更稳</li></ul>', '本次：\n• 更快\n• 更稳'],
  ['a<br/>b<BR>c &amp;lt; &#39;d&#39;', "a\nb\nc < 'd'"],
  ['&#x1F600;&#20320;&#x110000;&#ff;', '😀你&#x110000;&#ff;'],
  ['<div>a</div> \n\n\n\n<div>b</div>', 'a\n\nb'],
])('%s as plain text', (html, text) => {
  expect(changelogToText(html)).toBe(text);
});

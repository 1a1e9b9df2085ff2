import { when } from 'mobx';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import type { Sandbox } from '../../../sandbox/server';
import { changelogToText } from './changelog';
import { isBlocking, readUpdateCheckResult, remindTomorrow } from './update_check';
import { checkForUpdate } from './update_service';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());
afterEach(() => {
  for (const layer of [...stack.layers]) stack.remove(layer);
});

/** Whether a check tells the user something. */
async function prompts(manual: boolean) {
  const check = checkForUpdate({ manual, isShown: () => true });
  await Promise.race([check, when(() => stack.top !== undefined)]);
  const { top } = stack;
  top?.close();
  await check;
  return top !== undefined;
}

test('an update is offered once a day, a forced one always, and the user hears the answer to his question', async () => {
  expect([await prompts(false), await prompts(true)]).toEqual([false, true]);

  sandbox.control.releaseUpdate({});
  expect(await prompts(false)).toBe(true);
  const result = await checkForUpdate({ manual: false, isShown: () => false });
  remindTomorrow(result!);
  expect([await prompts(false), await prompts(true)]).toEqual([false, true]);

  sandbox.control.releaseUpdate({ forceUpdate: true });
  expect(await prompts(false)).toBe(true);
});

test('a forced update without an address locks nobody out', () => {
  const forced = { hasUpdate: 'yes', forceUpdate: 1, fallbackUrls: [' ', null] };
  expect(isBlocking(readUpdateCheckResult(forced))).toBe(false);
  expect(isBlocking(readUpdateCheckResult({ ...forced, updateUrl: 'market://app' }))).toBe(true);
});

test.each([
  ['<p>本次：</p><ul><li>更快</li><li>更稳</li></ul>', '本次：\n• 更快\n• 更稳'],
  ['a<br/>b<BR>c &amp;lt; &#39;d&#39;', "a\nb\nc < 'd'"],
  ['&#x1F600;&#20320;&#x110000;&#ff;', '😀你&#x110000;&#ff;'],
  ['<div>a</div> \n\n\n\n<div>b</div>', 'a\n\nb'],
])('%s as text', (html, text) => {
  expect(changelogToText(html)).toBe(text);
});

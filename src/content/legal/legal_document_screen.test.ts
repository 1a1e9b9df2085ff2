import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { preferences } from '@/platform/storage';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../sandbox/server';
import { LegalDocumentScreen } from './legal_document_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(() => toasts.hide());

const open = (key: string) => new LegalDocumentScreen(new ScreenScope(), key, '协议');
const refuse = () => sandbox.control.refuse({ path: '/app/setting/page', msg: '服务繁忙', times: 1 });

test('a failure shows only if there is no cached copy', async () => {
  refuse();
  const failed = open('privacy_policy');
  await failed.load();
  expect([failed.content, failed.title, failed.isLoading]).toEqual([undefined, '协议', false]);
  expect(toasts.current?.text).toContain('服务繁忙');

  await open('privacy_policy').load();
  toasts.current = undefined;
  refuse();
  const offline = open(' privacy_policy ');
  const loading = offline.load();
  expect(offline.title).toBe('隐私政策');
  await loading;
  expect(offline.content?.contentHtml).toContain('<h2>');
  expect(toasts.current).toBeUndefined();
});

test('each platform has its own texts', async () => {
  await open('disclaimer').load();
  preferences.write('kelvaro.platform', 'ohos');
  refuse();
  const elsewhere = open('disclaimer');
  await elsewhere.load();
  preferences.remove('kelvaro.platform');
  expect(elsewhere.content).toBeUndefined();
});

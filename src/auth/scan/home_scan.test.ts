import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { preferences } from '@/platform/storage';
import { push } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { handleHomeScan } from './home_scan';

/** The simulated responses of the phone, by method. */
let phone: Record<string, unknown>;

beforeEach(() => {
  phone = {};
  globalThis.nativeShell = {
    call: async (_channel, method) => {
      if (method in phone) return phone[method];
      throw { code: 'no_handler' };
    },
  };
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: async () => [{ kind: 'videoinput' }] } });
});
afterEach(() => {
  for (const layer of [...stack.layers]) stack.remove(layer);
  toasts.current = undefined;
  preferences.remove('kelvaro.platform');
  globalThis.nativeShell = undefined;
  vi.unstubAllGlobals();
});

const opened = () => stack.layers.map(({ page, params }) => [page.name, params]);

/** Scans with the system scanner of HarmonyOS, which returns only the text. */
async function scan(text: string | undefined) {
  preferences.write('kelvaro.platform', 'ohos');
  phone.scanCode = text;
  await handleHomeScan();
}

test.each([
  ['tavrel://login?type=login&sid=%20a1%20&inviteCode=K7', ['scanLoginConfirm', { code: 'a1' }]],
  ['https://tavrel.example/g?type=group&groupNo=8A21', ['findGroup', { groupNo: '8A21' }]],
  [
    'https://tavrel.example/i?type=login&sid=%20&inviteCode=K7',
    [undefined, expect.objectContaining({ title: '推荐官邀请码', showCancel: false })],
  ],
])('%s opens its page', async (text, page) => {
  await scan(` ${text} `);
  expect(opened()).toEqual([page]);
});

test.each([
  ['https://elsewhere.example/pay?id=1', '暂不支持的二维码'],
  [`x://g?type=group&groupNo=${'1'.repeat(33)}`, '暂不支持的二维码'],
  ['?inviteCode=K7', '暂不支持的二维码'],
  [' ', undefined],
  [undefined, undefined],
])('%s opens nothing', async (text, told) => {
  await scan(text);
  expect([opened(), toasts.current?.text]).toEqual([[], told]);
});

test('a double tap opens one scanner, and closing it shows no message', async () => {
  phone.check = 'granted';
  const scans = [handleHomeScan(), handleHomeScan()];
  await vi.waitFor(() => expect(opened()).toEqual([[undefined, {}]]));
  stack.top?.close();
  await Promise.all(scans);
  expect([stack.open, toasts.current]).toEqual([[], undefined]);
});

test('the scanner does not open if the user has left before answering the permission prompt', async () => {
  phone = { check: 'denied', request: { camera: 'granted' } };
  const scan = handleHomeScan();
  void push(pages.settings);
  await scan;
  expect([opened(), toasts.current]).toEqual([[['settings', {}]], undefined]);
});

/** Scans without camera permission, and closes the scanner with the text from a picture. */
async function scanPicture(text?: string) {
  const scan = handleHomeScan();
  await vi.waitFor(() => expect(opened()).toEqual([[undefined, {}]]));
  const { top } = stack;
  top?.close(text);
  stack.remove(top!);
  await scan;
}

test('without camera permission a picture can be scanned; closing the scanner explains how to allow the camera', async () => {
  phone = { check: 'denied', request: { camera: 'denied' } };
  await scanPicture('tavrel://login?type=login&sid=a1');
  expect([opened(), toasts.current]).toEqual([[['scanLoginConfirm', { code: 'a1' }]], undefined]);
  stack.remove(stack.top!);
  await scanPicture();
  expect([opened(), toasts.current?.text]).toEqual([[], '需要相机权限才能扫码']);

  phone.request = { camera: 'permanentlyDenied' };
  void scanPicture();
  await vi.waitFor(() => expect(stack.top?.params).toMatchObject({ confirmLabel: '去设置' }));
});

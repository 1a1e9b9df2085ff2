import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalFile } from '@/platform/files';
import { toasts } from '../overlays/toasts';
import { ScreenScope } from '../screen_model';
import { FileOpenScreen } from './file_open_screen';

const file = LocalFile.from(new Blob(['合同']), 'cache_17.pdf');
const host = vi.fn<(method: string, args: unknown) => unknown>();

beforeEach(() => {
  toasts.current = undefined;
  host.mockReset().mockReturnValue(true);
  globalThis.nativeShell = {
    call: async (_, method, args) => (method === 'write' ? 'copy' : host(method, args)),
  };
});
afterEach(() => {
  globalThis.nativeShell = undefined;
});

const screenWith = (
  download: (onProgress: (received: number, expected: number) => void) => Promise<LocalFile>,
) => new FileOpenScreen(new ScreenScope(), '合同:副本.pdf', download);

test('downloads a file once, opens it at once, and saves it under a safe name', async () => {
  const download = vi.fn(async () => file);
  const screen = screenWith(download);
  await screen.load();
  await screen.open();
  expect(download).toHaveBeenCalledTimes(1);
  expect(host.mock.calls.map(([method]) => method)).toEqual(['openFile', 'openFile']);

  await Promise.all([screen.save(), screen.save()]);
  expect(host).toHaveBeenCalledTimes(3);
  expect(host).toHaveBeenLastCalledWith('saveFileToDevice', {
    path: 'copy',
    fileName: '合同_副本.pdf',
  });
  expect(toasts.current?.text).toBe('已保存到手机');
});

test('treats an empty file as a failure, and retries when opened again', async () => {
  const download = vi.fn(async () => file).mockResolvedValueOnce(LocalFile.from(new Blob([]), 'empty'));
  const screen = screenWith(download);
  await screen.load();
  expect(screen.hasFailed).toBe(true);
  expect(host).not.toHaveBeenCalled();
  await screen.open();
  expect(screen.hasFailed).toBe(false);
  expect(host).toHaveBeenCalledOnce();
});

test('shows progress only if the size is known', async () => {
  const seen: number[] = [];
  const screen: FileOpenScreen = screenWith(async (onProgress) => {
    for (const [received, expected] of [
      [500, 0],
      [370, 1000],
      [1200, 1000],
    ] as const) {
      onProgress(received, expected);
      seen.push(screen.progress);
    }
    return file;
  });
  await screen.load();
  expect(seen).toEqual([0, 37, 100]);
});

test.each([
  ['openFile', false, '暂未找到可预览该文件的应用'],
  ['saveFileToDevice', false, undefined],
  ['saveFileToDevice', new Error('full'), '文件保存失败，请重试'],
])('if %s returns %s, the message is %s', async (failing, answer, text) => {
  host.mockImplementation((method) => {
    if (method !== failing) return true;
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const screen = screenWith(async () => file);
  await screen.load();
  if (failing !== 'openFile') await screen.save();
  expect(toasts.current?.text).toBe(text);
});

test('opens nothing if the download ends after the sheet has closed', async () => {
  const screen = screenWith(async () => {
    screen.scope.close();
    return file;
  });
  await screen.load();
  expect(host).not.toHaveBeenCalled();
});

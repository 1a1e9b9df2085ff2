import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalFile } from '@/platform/files';
import { KelvaroPermission } from '@/platform/permissions';
import { toasts } from '../overlays/toasts';
import { ScreenScope } from '../screen_model';
import { openResourcePicker, reportPickFailure, runGuardedPick } from './resource_picker';

const items = ['a', 'b', 'c'].map((name) => ({ file: LocalFile.from(new Blob([name]), name) }));
const permissions = [KelvaroPermission.camera, KelvaroPermission.microphone];

let answers: Record<string, string>;
beforeEach(() => {
  toasts.current = undefined;
  answers = { camera: 'granted', microphone: 'granted' };
  globalThis.nativeShell = {
    call: async (_, method) => (method === 'request' ? answers : 'denied'),
  };
});
afterEach(() => {
  globalThis.nativeShell = undefined;
});

test.each([
  ['granted', 'limited', 'selected'],
  ['granted', 'denied', 'permissionDenied'],
  ['denied', 'restricted', 'restricted'],
  ['restricted', 'permanentlyDenied', 'permanentlyDenied'],
])('camera %s and microphone %s: %s', async (camera, microphone, status) => {
  answers = { camera, microphone };
  const result = await runGuardedPick(async () => items, { maxCount: 2, permissions });
  expect(result).toEqual({ status, items: status === 'selected' ? items.slice(0, 2) : [] });
  expect(toasts.current?.text).toBe(status === 'selected' ? '最多还能选 2 个，多选的 1 个未添加' : undefined);
});

test('only one pick at a time runs in the whole app, and a failed one unlocks the next', async () => {
  let fail = (_: Error) => {};
  const first = runGuardedPick(
    () =>
      new Promise((_, reject) => {
        fail = reject;
      }),
  );
  expect((await runGuardedPick(async () => items)).status).toBe('busy');
  fail(new Error('gone'));
  expect(await first).toMatchObject({ status: 'failed', items: [], error: { message: 'gone' } });
  expect((await runGuardedPick(async () => items)).status).toBe('selected');
});

test('a picker that never answers does not block the next one', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  void runGuardedPick(() => new Promise(() => {}));
  vi.advanceTimersByTime(1000);
  expect((await runGuardedPick(async () => items)).status).toBe('selected');
  vi.useRealTimers();
});

test('nothing reaches a screen that has closed meanwhile, not even an error', async () => {
  const scope = new ScreenScope();
  answers = { camera: 'permanentlyDenied' };
  const refused = runGuardedPick(async () => items, { permissions, scope });
  scope.close();
  expect((await refused).status).toBe('cancelled');

  const open = new ScreenScope();
  const pick = async () => {
    open.close();
    return items;
  };
  expect((await runGuardedPick(pick, { scope: open })).status).toBe('cancelled');
});

test('an invalid count or quality is rejected before anything opens', async () => {
  const scope = new ScreenScope();
  await expect(openResourcePicker(scope, { maxCount: 0 })).rejects.toThrow('maxCount 必须大于 0');
  await expect(openResourcePicker(scope, { imageQuality: 101 })).rejects.toThrow('必须在 0 到 100 之间');
});

test.each([
  ['permissionDenied', '请允许访问权限后再选择举报截图'],
  ['restricted', '当前设备限制选择举报截图'],
  ['busy', '选择器正在使用中，请稍后重试'],
  ['tapExpired', '已允许访问，请再点一次选择举报截图'],
  ['failed', '举报截图选择失败，请重试'],
  ['cancelled', undefined],
] as const)('%s is told as %s', async (status, text) => {
  await reportPickFailure({ status, items: [] }, '举报截图');
  expect(toasts.current?.text).toBe(text);
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getAppInfo, getPushInstallId } from './device';
import { LocalFile, saveFile } from './files';
import { askHost, callHost, onHostCall } from './host_channels';
import {
  checkPermission,
  KelvaroPermission,
  KelvaroPermissionState,
  openNotificationSettings,
  permissionExplanation,
  requestPermissions,
} from './permissions';
import { preferences } from './storage';

const { camera, notification, photos, photosAddOnly } = KelvaroPermission;
const { granted, denied, permanentlyDenied } = KelvaroPermissionState;

type Answers = Record<string, unknown>;

/** A phone that gives these answers and knows no other methods. */
function standInForPhone(answers: Answers) {
  const call = vi.fn(async (channel: string, method: string, args: unknown) => {
    const answer = answers[`${channel}.${method}`];
    if (answer === undefined) throw { code: 'no_handler' };
    if (answer instanceof Error) throw answer;
    return typeof answer === 'function' ? answer(args) : answer;
  });
  globalThis.nativeShell = { call };
  return call;
}

/** The system's permission states before and after a request. */
const library = (before: Record<string, string>, after = before) => ({
  'kelvaro/permissions.check': ({ name }: { name: string }) => before[name] ?? 'denied',
  'kelvaro/permissions.request': ({ names }: { names: string[] }) =>
    Object.fromEntries(names.map((name) => [name, after[name] ?? 'denied'])),
});

beforeEach(() => localStorage.clear());
afterEach(() => {
  globalThis.nativeShell = undefined;
});

test('the host answers, fails with a code, or does not know the method', async () => {
  standInForPhone({
    'kelvaro/alipay.pay': { resultStatus: '9000' },
    'kelvaro/store_kit.restore': Object.assign(new Error('broken'), { code: 'E7' }),
  });
  expect(await callHost('kelvaro/alipay', 'pay', { order: '' })).toEqual({ resultStatus: '9000' });
  const failure = { code: 'E7', message: 'broken' };
  await expect(callHost('kelvaro/store_kit', 'restore')).rejects.toMatchObject(failure);
  await expect(callHost('kelvaro/im_push', 'getPushToken')).rejects.toMatchObject({ isNoHandler: true });
  expect(await askHost('kelvaro/store_kit', 'restore')).toBeUndefined();
});

test('events of the host reach the app, and wait until it listens', async () => {
  const tap = (payload: string) => globalThis.callApp('kelvaro/im_push', 'onPushClicked', payload);
  const early = tap('a');
  const release = onHostCall('kelvaro/im_push', 'onPushClicked', (payload) => payload === 'a');
  expect([await early, await tap('b')]).toEqual([true, false]);
  release();
  const late = tap('c');
  onHostCall('kelvaro/im_push', 'onPushClicked', (payload) => payload === 'c');
  expect(await late).toBe(true);
});

test('the host receives a file as the path of a copy', async () => {
  const bytes = crypto.getRandomValues(new Uint8Array(60_000));
  const file = LocalFile.from(new Blob(Array(20).fill(bytes)), 'film.mp4');
  let copy = Buffer.alloc(0);
  const call = standInForPhone({
    'kelvaro/files.write': ({ offset, base64 }: { offset: number; base64: string }) => {
      copy = Buffer.concat([copy.subarray(0, offset), Buffer.from(base64, 'base64')]);
      return '/tmp/film.mp4';
    },
    'kelvaro/file_save.saveFileToDevice': true,
  });
  expect(await saveFile(file)).toBe(true);
  expect(copy.equals(Buffer.from(await file.arrayBuffer()))).toBe(true);
  const told = { path: '/tmp/film.mp4', fileName: 'film.mp4' };
  expect(call).toHaveBeenLastCalledWith('kelvaro/file_save', 'saveFileToDevice', told);
});

test('the version is requested again until there is an answer', async () => {
  standInForPhone({ 'kelvaro/system_settings.getAppInfo': new Error('not yet') });
  expect(await getAppInfo()).toEqual({ version: '', build: undefined });
  standInForPhone({ 'kelvaro/system_settings.getAppInfo': { version: '1.2.0', build: '31' } });
  expect(await getAppInfo()).toEqual({ version: '1.2.0', build: 31 });
});

test('an installation keeps its id', () => {
  expect(getPushInstallId()).toMatch(/^pm_[\da-f]{48}$/);
  expect(getPushInstallId()).toBe(getPushInstallId());
});

test('a local file returns its bytes, and reports when it no longer exists', async () => {
  const file = LocalFile.from(new Blob(['hello'], { type: 'text/plain' }), 'a.txt');
  expect([file.name, file.size, file.type]).toEqual(['a.txt', 5, 'text/plain']);
  expect(new TextDecoder().decode(await file.bytes(1, 3))).toBe('el');
  expect(file.address).toBe(file.address);

  vi.spyOn(file, 'slice').mockReturnValue({
    arrayBuffer: () => Promise.reject(new DOMException('gone', 'NotFoundError')),
  } as unknown as Blob);
  await expect(file.requireReadable()).rejects.toThrow('文件不存在，请重新选择');
});

test('an explanation is shown while the system asks, but not for permanent denials', async () => {
  let shown = '';
  standInForPhone({
    ...library({ camera: 'denied', notification: 'permanentlyDenied' }),
    'kelvaro/permissions.request': () => {
      shown = permissionExplanation.text;
      return { camera: 'granted' };
    },
  });
  const states = await requestPermissions([camera, notification, camera]);
  expect(shown).toBe('相机权限使用说明：用于拍摄头像、照片、视频及扫码');
  expect(permissionExplanation.text).toBe('');
  expect([...states]).toEqual([
    [camera, granted],
    [notification, denied],
  ]);
});

test('Android falls back to the storage permission for photos', async () => {
  standInForPhone(library({ storage: 'granted' }, { photos: 'permanentlyDenied', storage: 'denied' }));
  expect(await checkPermission(photos)).toBe(granted);
  expect((await requestPermissions([photos])).get(photos)).toBe(permanentlyDenied);
});

test.each([
  [28, denied],
  [29, granted],
])('saving a picture on Android with system version %i', async (version, state) => {
  vi.resetModules();
  const { checkPermission: check } = await import('./permissions');
  standInForPhone({ ...library({}), 'kelvaro/system_settings.getSdkInt': version });
  expect(await check(photosAddOnly)).toBe(state);
});

test('HarmonyOS uses its own channel, with the system library as fallback', async () => {
  preferences.write('kelvaro.platform', 'ohos');
  const call = standInForPhone({
    ...library({}, { camera: 'granted' }),
    'quintor/ohos_permissions.requestNotification': true,
  });
  const states = await requestPermissions([notification, camera, photos]);
  expect(Object.fromEntries(states)).toEqual({
    [notification]: granted,
    [camera]: granted,
    [photos]: granted,
  });
  expect(call).toHaveBeenCalledWith('quintor/ohos_permissions', 'requestPermissions', {
    permissions: ['ohos.permission.CAMERA'],
  });
});

test("without a notification page the app's settings open", async () => {
  const call = standInForPhone({
    'kelvaro/system_settings.openNotificationSettings': false,
    'kelvaro/system_settings.openApplicationSettings': true,
  });
  expect(await openNotificationSettings('msg_sound_8')).toBe(true);
  expect(call.mock.calls[0]?.[2]).toEqual({ channelId: 'msg_sound_8' });
});

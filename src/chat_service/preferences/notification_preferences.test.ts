import { afterAll, beforeAll, expect, test } from 'vitest';
import { callApi } from '@/core/network';
import { session } from '@/core/session/session';
import { accountCache } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import type { Sandbox } from '../../../sandbox/server';
import { notificationPreferences, readNotificationPreferences } from './notification_preferences';

const PATH = '/app/user/notification/setting';
const KEY = 'notification_preferences_v1';
let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('a switch is off only if the server sends "1" or the device has stored false', () => {
  const switches = { systemPushEnabled: '1', inAppBannerEnabled: 0, inAppSoundEnabled: false, soundKey: ' ' };
  expect(readNotificationPreferences({ ...switches, call_time_sensitive_enabled: '1' })).toEqual({
    soundKey: 'sound_8',
    callSoundKey: 'sound_8',
    systemPushEnabled: false,
    inAppBannerEnabled: true,
    inAppSoundEnabled: false,
    inAppVibrateEnabled: true,
    callTimeSensitiveEnabled: false,
  });
});

test('changes are saved on the server and cached on the device, and refused ones are undone', async () => {
  await notificationPreferences.load();
  await notificationPreferences.update({ inAppSoundEnabled: false, soundKey: 'sound_3' });

  sandbox.control.refuse({ path: PATH, msg: '稍后再试' });
  const refused = notificationPreferences.update({ inAppSoundEnabled: true });
  expect(notificationPreferences.preferences.inAppSoundEnabled).toBe(true);
  await expect(refused).rejects.toThrow('稍后再试');
  expect(notificationPreferences.preferences.inAppSoundEnabled).toBe(false);
  expect(accountCache.read(KEY)).toMatchObject({ inAppSoundEnabled: false });

  await session.discardSession();
  expect(notificationPreferences).toMatchObject({ available: false, preferences: { soundKey: 'sound_8' } });
  await signIn();
  sandbox.control.refuse({ path: PATH });
  await notificationPreferences.load();
  expect(notificationPreferences.preferences).toMatchObject({
    soundKey: 'sound_3',
    inAppSoundEnabled: false,
  });
  expect(notificationPreferences.sounds).toHaveLength(8);

  await session.discardSession();
  await signIn();
  accountCache.remove(KEY);
  sandbox.control.refuse({ path: PATH });
  await expect(notificationPreferences.update({ inAppBannerEnabled: false })).rejects.toThrow();
  expect(accountCache.read(KEY)).toBeUndefined();
  await notificationPreferences.update({ inAppBannerEnabled: false }); // before the first load
  await notificationPreferences.load();
  expect(notificationPreferences.preferences).toMatchObject({
    soundKey: 'sound_3',
    inAppBannerEnabled: false,
  });
});

test('a change on this device keeps what another device has changed since the start', async () => {
  await notificationPreferences.load();
  const body = { soundKey: 'sound_5', inAppBannerEnabled: '1' };
  await callApi('PUT', PATH, '更新通知设置', { ifLost: 'fail', body });
  const changes = [{ inAppVibrateEnabled: false }, { inAppSoundEnabled: false }, { inAppSoundEnabled: true }];
  const updates = changes.map(notificationPreferences.update);
  expect(notificationPreferences.preferences).toMatchObject({
    inAppVibrateEnabled: false,
    inAppSoundEnabled: true,
  });
  await Promise.all(updates);
  await notificationPreferences.load();
  expect(notificationPreferences.preferences).toMatchObject({
    soundKey: 'sound_5',
    inAppBannerEnabled: false,
    inAppVibrateEnabled: false,
    inAppSoundEnabled: true,
  });
});

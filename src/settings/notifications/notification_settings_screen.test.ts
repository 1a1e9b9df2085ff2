import { afterEach, expect, test, vi } from 'vitest';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { guideToNotificationSettings } from '@/ui_kit/prompts/app_settings';
import { ScreenScope } from '@/ui_kit/screen_model';
import { MessageSoundScreen } from './message_sound_screen';
import { NotificationSettingsScreen } from './notification_settings_screen';

afterEach(() => {
  globalThis.nativeShell = undefined;
  vi.unstubAllGlobals();
});

test('the page follows the system permission, and a sound is saved only when confirmed', async () => {
  const sandbox = await connectSandbox();
  await signIn();
  let permission = 'denied';
  const played = vi.fn();
  globalThis.nativeShell = {
    call: async (_channel, method, args) => {
      if (method === 'check') return permission;
      if (method === 'request') return { notification: permission };
      if (method === 'getDeviceBrand') return ' OPPO ';
      if (method === 'openNotificationSettings') return false;
      if (method === 'openApplicationSettings') return false;
      if (method === 'playAndroidRawSound') return played(args) ?? true;
      throw { code: 'no_handler' };
    },
  };
  const screen = new NotificationSettingsScreen(new ScreenScope());
  await screen.load();
  expect([screen.authorization, screen.offersBannerGuide]).toEqual(['notDetermined', false]);
  permission = 'granted';
  await screen.enableSystemNotifications();
  expect([screen.authorization, screen.offersBannerGuide]).toEqual(['authorized', true]);

  const guide = screen.showBannerGuide();
  await vi.waitUntil(() => stack.top);
  expect(JSON.stringify(stack.top?.params)).toContain('并选择「数字」');
  stack.top?.close(true);
  await guide;
  expect(toasts.current?.text).toBe('暂时无法打开系统设置');

  // A browser's settings can be changed without leaving the page.
  permission = 'permanentlyDenied';
  await screen.load();
  expect(screen.authorization).toBe('denied');
  permission = 'granted';
  void screen.enableSystemNotifications();
  await vi.waitUntil(() => screen.authorization === 'authorized');

  const closed = vi.fn();
  const sounds = new MessageSoundScreen(new ScreenScope(), closed);
  await sounds.load();
  const [quick, other] = notificationPreferences.sounds.filter(
    ({ soundKey }) => soundKey !== sounds.selected,
  );
  await Promise.all([sounds.select(quick!), sounds.select(other!)]);
  expect(played).toHaveBeenCalledTimes(2);
  expect(notificationPreferences.preferences.soundKey).not.toBe(other!.soundKey);
  await sounds.save();
  expect([notificationPreferences.preferences.soundKey, closed.mock.calls.length]).toEqual([
    other!.soundKey,
    1,
  ]);
  await sandbox.stop();
});

test('a browser, which cannot open the settings, asks again or says where to allow notifications', async () => {
  const guide = async (browser?: Partial<typeof Notification>) => {
    Object.assign(toasts, { current: undefined });
    if (browser) vi.stubGlobal('Notification', browser);
    await guideToNotificationSettings();
    return toasts.current?.text;
  };
  expect(await guide()).toBe('当前浏览器不支持系统通知');
  expect(await guide({ permission: 'denied' })).toBe('请在浏览器的网站设置或手机的系统设置中开启');
  expect(await guide({ permission: 'default', requestPermission: async () => 'granted' })).toBeUndefined();
});
